-- Times are seconds since 1970. Tokens and codes are stored only as digests, which are of no use to a thief.

CREATE TABLE user (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    hash TEXT NOT NULL UNIQUE COLLATE NOCASE, -- users give it to each other, to be found by it
    display_name TEXT,                        -- none: registered, but has not chosen a name yet
    email TEXT UNIQUE COLLATE NOCASE,         -- none: a guest
    password TEXT,
    first_name TEXT,
    last_name TEXT,
    date_of_birth TEXT NOT NULL DEFAULT '0001-01-01',
    address TEXT,
    referred_by INTEGER REFERENCES user,
    enabled INTEGER NOT NULL DEFAULT 1,
    activated INTEGER NOT NULL DEFAULT 1,
    preferences TEXT NOT NULL,                -- in JSON, as they are sent
    hard_coins INTEGER NOT NULL CHECK (hard_coins >= 0),
    soft_coins INTEGER NOT NULL DEFAULT 0 CHECK (soft_coins >= 0),
    created_at INTEGER NOT NULL
) STRICT;

-- Ids begin after this one, because the search for a user needs at least five characters.
INSERT INTO sqlite_sequence (name, seq) VALUES ('user', 10000);

CREATE TABLE user_item (
    user_id INTEGER NOT NULL REFERENCES user,
    item_id INTEGER NOT NULL,                 -- see items.json
    amount INTEGER NOT NULL CHECK (amount > 0),
    active INTEGER NOT NULL,                  -- whether the user plays with it
    PRIMARY KEY (user_id, item_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE picture (
    id INTEGER PRIMARY KEY AUTOINCREMENT,     -- never used again, so that an address always means the same picture
    user_id INTEGER NOT NULL UNIQUE REFERENCES user,
    type TEXT NOT NULL,
    content BLOB NOT NULL
) STRICT;

-- One for each device on which a user has signed in.
CREATE TABLE session (
    id INTEGER PRIMARY KEY,
    user_id INTEGER REFERENCES user,          -- none: a game server
    refresh_token BLOB NOT NULL UNIQUE,
    used_at INTEGER NOT NULL
) STRICT;
CREATE INDEX session_by_user ON session (user_id);

CREATE TABLE access_token (
    token BLOB PRIMARY KEY,
    session_id INTEGER NOT NULL REFERENCES session ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;
CREATE INDEX access_token_by_session ON access_token (session_id);

-- Codes that were sent by mail, to prove that the user reads the letters to an address.
CREATE TABLE mailed_code (
    code BLOB PRIMARY KEY,
    user_id INTEGER NOT NULL REFERENCES user,
    purpose TEXT NOT NULL,
    expires_at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;
