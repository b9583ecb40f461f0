-- What stands behind the hash in the links that a user gives to friends, who become friends by it without being asked again.
ALTER TABLE user ADD COLUMN link_secret TEXT NOT NULL DEFAULT '' COLLATE NOCASE;
UPDATE user SET link_secret = hex(randomblob(8));

-- In the address of a picture, so that nobody finds it by counting.
ALTER TABLE picture ADD COLUMN secret TEXT NOT NULL DEFAULT '';
UPDATE picture SET secret = hex(randomblob(16));

-- Whether it is that of a guest who isn't one any more. It ends when the user comes with a newer one.
ALTER TABLE session ADD COLUMN outdated INTEGER NOT NULL DEFAULT 0;
