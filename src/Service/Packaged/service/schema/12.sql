-- Whether the user has played a game to its end, and so has a place among the others.
ALTER TABLE rating ADD COLUMN finished INTEGER NOT NULL DEFAULT 0;

-- Whoever left a game was the only one to be rated after it, and lower than before.
UPDATE rating SET finished = 1 WHERE (game_id, user_id) IN (
    SELECT game_id, CAST(score.key AS INTEGER) FROM room, json_each(result, '$.userNewHighScoreMap') AS score
    WHERE result IS NOT NULL AND (score.value ->> '$.newRating' >= score.value ->> '$.oldRating'
        OR (SELECT COUNT(*) FROM json_each(result, '$.userNewHighScoreMap')) > 1)
);

-- A room whose game server fell silent during the game is Lost, until one of them ends.
CREATE INDEX room_lost ON room (server) WHERE state = 'Lost';

-- The host who has brought a user along. All that came with the same one stay together among strangers; none: came alone.
ALTER TABLE player ADD COLUMN party INTEGER;

-- In public rooms, hosts and guests are ready when strangers are.
ALTER TABLE room DROP COLUMN friends;

-- Since when a user has had the seat, or waits there again. Once all seats are taken, everybody has to get ready some time.
ALTER TABLE player ADD COLUMN waits_since INTEGER NOT NULL DEFAULT 0;
