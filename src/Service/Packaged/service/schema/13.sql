-- When the last game ended, or the room was closed. It counts while the room is neither waiting nor playing, and a month later the room goes.
ALTER TABLE room ADD COLUMN over_at INTEGER NOT NULL DEFAULT 0;
CREATE INDEX room_by_end ON room (over_at) WHERE state IN ('Over', 'Closed', 'Lost');
CREATE INDEX solo_result_by_end ON solo_result (ended_at) WHERE ended_at IS NOT NULL;

-- Whether the user has played games whose records are gone.
ALTER TABLE user ADD COLUMN has_played INTEGER NOT NULL DEFAULT 0;

-- To find the parties of a host who is erased.
CREATE INDEX player_by_party ON player (party) WHERE party IS NOT NULL;

-- Older rooms have no time, and go first. Their results may still name erased users. The latest rooms may be needed: their games may go on.
UPDATE room SET over_at = unixepoch(), result = json_set(result, '$.userNewHighScoreMap', json((
    SELECT json_group_object(key, json(value)) FROM json_each(result, '$.userNewHighScoreMap')
    WHERE EXISTS (SELECT 1 FROM user WHERE id = CAST(key AS INTEGER)))))
WHERE id > (SELECT MAX(id) - 10000 FROM room);
