-- Whether the user has played this game to its end, and so has a place in the ranking.
ALTER TABLE rating ADD COLUMN finished INTEGER NOT NULL DEFAULT 0;

-- If a user left a game, only this user was rated after it, and lower than before.
UPDATE rating SET finished = 1 WHERE (game_id, user_id) IN (
    SELECT game_id, CAST(score.key AS INTEGER) FROM room, json_each(result, '$.userNewHighScoreMap') AS score
    WHERE result IS NOT NULL AND (score.value ->> '$.newRating' >= score.value ->> '$.oldRating'
        OR (SELECT COUNT(*) FROM json_each(result, '$.userNewHighScoreMap')) > 1)
);

-- A room is Lost if its game server fell silent during the game, until the game ends or goes on.
CREATE INDEX room_lost ON room (server) WHERE state = 'Lost';

-- The host with whom a user came; none: came alone. Users with the same host stay together in public rooms.
ALTER TABLE player ADD COLUMN party INTEGER;

-- In public rooms, hosts and their guests now get ready like strangers.
ALTER TABLE room DROP COLUMN friends;

-- Since when a user waits in the seat. Once all seats are taken, a user who doesn't get ready in time loses it.
ALTER TABLE player ADD COLUMN waits_since INTEGER NOT NULL DEFAULT 0;
