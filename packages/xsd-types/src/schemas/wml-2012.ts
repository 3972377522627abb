/*
 * Describes the Word 2012 additions, prefix "w15": the state and threads of comments, their
 * authors, and extra content control settings.
 */
import { table } from "../types/table.ts";

// paraIdParent is optional: a comment without it starts a thread, and one with it answers the
// comment of that paraId.
table(
  "w15",
  "qualified",
  `
$root                  commentsEx>CT_CommentsEx people>CT_People appearance>CT_SdtAppearance
                       repeatingSection>CT_SdtRepeatedSection docId>CT_Guid

# Which comments are done, and which answer which.
CT_CommentsEx          0* commentEx>CT_CommentEx
CT_CommentEx           @ paraId! paraIdParent done>boolean

# Who the authors are.
CT_People              0* person>CT_Person
CT_Person              0 presenceInfo>CT_PresenceInfo ; @ author!>rawString
CT_PresenceInfo        @ providerId! userId!

# Extensions of content controls.
CT_SdtAppearance       @ val
CT_SdtRepeatedSection  0.. sectionTitle>w:CT_String doNotAllowInsertDeleteSection>w:CT_OnOff
CT_Guid                @ val
`,
);
