-- The secret behind the hash in a user's friend links. Users who open such a link become friends without another question.
ALTER TABLE user ADD COLUMN link_secret TEXT NOT NULL DEFAULT '' COLLATE NOCASE;
UPDATE user SET link_secret = hex(randomblob(8));

-- A part of the picture's address, so that the address can't be guessed.
ALTER TABLE picture ADD COLUMN secret TEXT NOT NULL DEFAULT '';
UPDATE picture SET secret = hex(randomblob(16));

-- Whether its user was a guest then, and has registered since. It ends when the user comes with a newer session.
ALTER TABLE session ADD COLUMN outdated INTEGER NOT NULL DEFAULT 0;
