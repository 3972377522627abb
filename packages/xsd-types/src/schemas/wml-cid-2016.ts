/*
 * Pairs each comment's paraId with a durableId, both required.
 */
import { table } from "../types/table.ts";

table(
  "w16cid",
  "qualified",
  `
$root           commentsIds>CT_CommentsIds
CT_CommentsIds  0* commentId>CT_CommentId
CT_CommentId    @ paraId! durableId!
`,
);
