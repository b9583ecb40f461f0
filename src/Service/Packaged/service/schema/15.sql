-- To find the rewards that are still to be paid after the end of a day or a week.
CREATE INDEX progress_unclaimed ON progress (goal_id, value, began_at) WHERE NOT claimed;
