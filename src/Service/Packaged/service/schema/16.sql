-- How many users have each rating in a game, of those who have a place in its ranking. Triggers keep it right, so that a place is found without
-- counting all better players.
CREATE TABLE rating_step (
    game_id INTEGER NOT NULL,
    rating INTEGER NOT NULL,
    users INTEGER NOT NULL,
    PRIMARY KEY (game_id, rating)
) STRICT, WITHOUT ROWID;
INSERT INTO rating_step (game_id, rating, users) SELECT game_id, rating, COUNT(*) FROM rating WHERE ranked = 1 GROUP BY game_id, rating;

CREATE TRIGGER rating_added AFTER INSERT ON rating WHEN new.ranked BEGIN
    INSERT INTO rating_step (game_id, rating, users) VALUES (new.game_id, new.rating, 1) ON CONFLICT DO UPDATE SET users = users + 1;
END;
CREATE TRIGGER rating_deleted AFTER DELETE ON rating WHEN old.ranked BEGIN
    UPDATE rating_step SET users = users - 1 WHERE game_id = old.game_id AND rating = old.rating;
END;
CREATE TRIGGER rating_changed AFTER UPDATE OF rating, ranked ON rating WHEN (old.rating, old.ranked) <> (new.rating, new.ranked) BEGIN
    UPDATE rating_step SET users = users - 1 WHERE old.ranked AND game_id = old.game_id AND rating = old.rating;
    INSERT INTO rating_step (game_id, rating, users) SELECT new.game_id, new.rating, 1 WHERE new.ranked
        ON CONFLICT DO UPDATE SET users = users + 1;
END;
