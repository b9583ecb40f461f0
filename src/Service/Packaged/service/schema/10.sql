-- A used code is kept until it expires, to tell the user that it was used. A code without a user was never sent: it is stored for an
-- unknown address, so that asking for a letter takes the same time.
CREATE TABLE new_mailed_code (
    code BLOB PRIMARY KEY,
    user_id INTEGER REFERENCES user,
    purpose TEXT NOT NULL,
    expires_at INTEGER NOT NULL,
    used INTEGER NOT NULL DEFAULT 0
) STRICT, WITHOUT ROWID;
INSERT INTO new_mailed_code (code, user_id, purpose, expires_at) SELECT code, user_id, purpose, expires_at FROM mailed_code;
DROP TABLE mailed_code;
ALTER TABLE new_mailed_code RENAME TO mailed_code;
CREATE INDEX mailed_code_by_user ON mailed_code (user_id);
