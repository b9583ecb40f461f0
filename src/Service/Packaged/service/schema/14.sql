-- Whether the user has a place in the ranking: the user has finished this game, and is no guest. It is stored, so that places can be counted
-- without looking at each player.
ALTER TABLE rating ADD COLUMN ranked INTEGER NOT NULL DEFAULT 0;
DROP INDEX rating_by_rank;
UPDATE rating SET ranked = 1 WHERE finished AND EXISTS (SELECT 1 FROM user WHERE id = user_id AND email IS NOT NULL);
CREATE INDEX rating_by_rank ON rating (game_id, ranked, rating);
