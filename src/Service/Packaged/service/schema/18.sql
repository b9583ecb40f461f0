CREATE TABLE referral (                       -- users who have registered by a friend's link, until their address is confirmed
    user_id INTEGER PRIMARY KEY REFERENCES user,
    friend_id INTEGER NOT NULL REFERENCES user,
    agreed INTEGER NOT NULL                   -- whether the friend has given them the whole link, and not only an id
) STRICT;
CREATE INDEX referral_by_friend ON referral (friend_id);

-- Until now, friends were made and rewarded with the registration, so these have had it all.
DROP INDEX user_by_referrer;
ALTER TABLE user DROP COLUMN referred_by;
