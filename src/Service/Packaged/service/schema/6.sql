CREATE TABLE game_server (                    -- that is running
    id TEXT PRIMARY KEY,                      -- new at each of its starts
    address TEXT NOT NULL,                    -- host and port, or only a port: one of the backend's own machine
    voice_port INTEGER NOT NULL,
    heard_at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

ALTER TABLE room ADD COLUMN server TEXT;      -- where it is played; none: there was no game server yet
CREATE INDEX room_by_server ON room (server) WHERE state IN ('Open', 'Playing');

-- Rooms without players were still open for strangers.
UPDATE room SET state = 'Closed' WHERE state = 'Open' AND NOT EXISTS (SELECT 1 FROM player WHERE room_id = room.id AND present);
