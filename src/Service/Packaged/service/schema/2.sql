CREATE TABLE friend (                         -- both ways: each has the other
    user_id INTEGER NOT NULL REFERENCES user,
    friend_id INTEGER NOT NULL REFERENCES user,
    PRIMARY KEY (user_id, friend_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE friend_request (
    from_id INTEGER NOT NULL REFERENCES user,
    to_id INTEGER NOT NULL REFERENCES user,
    created_at INTEGER NOT NULL,
    PRIMARY KEY (from_id, to_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX friend_request_by_receiver ON friend_request (to_id);

CREATE TABLE room (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    game_id INTEGER NOT NULL,                 -- see games.json
    host_id INTEGER REFERENCES user,          -- none: strangers that the service has brought together
    public INTEGER NOT NULL,
    seats INTEGER NOT NULL,
    match_id TEXT NOT NULL,                   -- its id on the game server
    state TEXT NOT NULL DEFAULT 'Open',       -- Open until its game starts, then Playing and Over; Closed without a game
    result TEXT                               -- the answer to the last report of its end
) STRICT;
CREATE INDEX room_by_game ON room (game_id) WHERE public AND state = 'Open';

-- All players who have or had a seat in a room.
CREATE TABLE player (
    id INTEGER PRIMARY KEY,
    room_id INTEGER NOT NULL REFERENCES room,
    user_id INTEGER REFERENCES user,          -- none: a computer player
    bot_id INTEGER,                           -- the id of its avatar, see items.json
    position INTEGER,                         -- from 1; none: left before the game
    ready INTEGER NOT NULL DEFAULT 0,
    present INTEGER NOT NULL DEFAULT 1,       -- whether this is the room that the user is in
    seen_at INTEGER NOT NULL DEFAULT 0,       -- about when the user's app last sent a request
    UNIQUE (room_id, position),
    UNIQUE (room_id, user_id)
) STRICT;
CREATE UNIQUE INDEX player_present ON player (user_id) WHERE present;

CREATE TABLE room_invite (
    room_id INTEGER NOT NULL REFERENCES room,
    from_id INTEGER NOT NULL REFERENCES user,
    to_id INTEGER NOT NULL REFERENCES user,
    token TEXT NOT NULL,                      -- good for this user only
    created_at INTEGER NOT NULL,
    PRIMARY KEY (room_id, to_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX room_invite_by_receiver ON room_invite (to_id);
CREATE INDEX room_invite_by_sender ON room_invite (from_id);

CREATE TABLE rating (
    game_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL REFERENCES user,
    rating INTEGER NOT NULL,
    PRIMARY KEY (game_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX rating_by_rank ON rating (game_id, rating);
CREATE INDEX rating_by_user ON rating (user_id);

CREATE TABLE solo_result (                    -- of a game played offline
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES user,
    game_id INTEGER NOT NULL,
    started_at INTEGER NOT NULL,
    ended_at INTEGER,
    data TEXT                                 -- as it was sent
) STRICT;

CREATE TABLE progress (
    user_id INTEGER NOT NULL REFERENCES user,
    goal_id INTEGER NOT NULL,                 -- see goals.json
    began_at INTEGER NOT NULL,                -- the day or week that it counts for; 0 for all time
    value INTEGER NOT NULL,
    seen INTEGER NOT NULL DEFAULT 0,
    claimed INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (user_id, goal_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE coin_purchase (                  -- when a user last bought this offer
    user_id INTEGER NOT NULL REFERENCES user,
    offer_id INTEGER NOT NULL,
    bought_at INTEGER NOT NULL,
    PRIMARY KEY (user_id, offer_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE signature (
    user_id INTEGER NOT NULL REFERENCES user,
    document TEXT NOT NULL,
    version REAL NOT NULL,
    signed_at INTEGER NOT NULL,
    PRIMARY KEY (user_id, document)
) STRICT, WITHOUT ROWID;

CREATE TABLE device (                         -- receives events
    token BLOB PRIMARY KEY,
    session_id INTEGER NOT NULL REFERENCES session ON DELETE CASCADE
) STRICT, WITHOUT ROWID;
CREATE INDEX device_by_session ON device (session_id);

-- All users of earlier versions have reached the first goal, too.
INSERT INTO progress (user_id, goal_id, began_at, value) SELECT id, 1, 0, 1 FROM user;
