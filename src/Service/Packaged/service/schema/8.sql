CREATE TABLE parted (                         -- friendships that a user has ended: a link doesn't bring them back
    user_id INTEGER NOT NULL REFERENCES user,
    friend_id INTEGER NOT NULL REFERENCES user,
    PRIMARY KEY (user_id, friend_id)
) STRICT, WITHOUT ROWID;
