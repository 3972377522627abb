/*
 * Describes further data on comments, keyed by durableId, and the extension list that two of its
 * types share.
 */
import { table } from "../types/table.ts";

// There is no $root because these types are only referred to, through the w16: prefix.
table(
  "w16",
  "qualified",
  `
CT_ExtensionList  0* ext>CT_Extension
CT_Extension      0 ?! ; @ uri
`,
);
// commentExtensible repeats at position 0, and extLst may follow once at 1.
table(
  "w16cex",
  "qualified",
  `
$root                  commentsExtensible>CT_CommentsExtensible
CT_CommentsExtensible  0.. commentExtensible*>CT_CommentExtensible extLst>w16:CT_ExtensionList
CT_CommentExtensible   0 extLst>w16:CT_ExtensionList ; @ durableId! dateUtc intelligentPlaceholder>boolean
`,
);
