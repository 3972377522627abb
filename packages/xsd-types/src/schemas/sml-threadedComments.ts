/*
 * Declares the persons and the threaded comments of a workbook under two roots. A comment names
 * its author by personId, and a reply names the comment it belongs to by parentId. A mention marks
 * its stretch of the comment text by startIndex and length, so editing the text means adjusting
 * both.
 */
import { table } from "../types/table.ts";

table(
  "sc",
  "plain",
  `
$root  personList>CT_PersonList ThreadedComments>CT_ThreadedComments

# Threaded comments.
CT_PersonList               0.. person*>CT_Person extLst>s:CT_ExtensionList
CT_Person                   0 extLst>s:CT_ExtensionList ; @ displayName! id! userId providerId
CT_ThreadedComments         0.. threadedComment*>CT_ThreadedComment extLst>s:CT_ExtensionList ; @ qix:_id
CT_ThreadedComment          0.. text>=string mentions>CT_ThreadedCommentMentions extLst>?
                            ; @ ref dT personId! id! parentId done>boolean qix:_id
CT_ThreadedCommentMentions  0* mention>CT_Mention
CT_Mention                  @ mentionpersonId! mentionId! startIndex!,length!>number
`,
);
