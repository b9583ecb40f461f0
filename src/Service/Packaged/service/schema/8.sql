CREATE TABLE parted (                         -- who has ended a friendship, and with whom: a link doesn't bring that one back
    user_id INTEGER NOT NULL REFERENCES user,
    friend_id INTEGER NOT NULL REFERENCES user,
    PRIMARY KEY (user_id, friend_id)
) STRICT, WITHOUT ROWID;
