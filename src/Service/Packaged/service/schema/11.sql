-- To find the rows that refer to a user who is erased.
CREATE INDEX friend_by_friend ON friend (friend_id);
CREATE INDEX parted_by_friend ON parted (friend_id);
CREATE INDEX player_by_user ON player (user_id);
CREATE INDEX solo_result_by_user ON solo_result (user_id);
CREATE INDEX room_by_host ON room (host_id);
CREATE INDEX user_by_referrer ON user (referred_by);
CREATE INDEX user_closed ON user (id) WHERE NOT enabled;

-- Guests can neither answer friend requests nor send any.
DELETE FROM friend_request WHERE EXISTS (SELECT 1 FROM user WHERE id IN (from_id, to_id) AND email IS NULL);
