CREATE TABLE familiar_address (               -- a network from which a user has signed in or played lately
    user_id INTEGER NOT NULL REFERENCES user,
    address BLOB NOT NULL,                    -- only a digest, as of a token
    used_at INTEGER NOT NULL,
    PRIMARY KEY (user_id, address)
) STRICT, WITHOUT ROWID;
