/*
 * Declares the metadata that cells refer to, and the cell comments. CT_Metadata fixes the order of
 * its parts: types, strings, MDX and future metadata come before the cell and value blocks that
 * point into them. Comments point by authorId into the authors list, whose entries have no id of
 * their own, so their position must not change.
 */
import { table } from "../../types/table.ts";

// In a CT_MetadataRecord t counts the metadata types from 1 and v counts the entries from 0, so t
// 1 with v 0 means the first type and its first entry. CT_MdxMemeberProp is spelled alike in its
// row and in CT_Mdx, and both must change together.
table(
  "s",
  "plain",
  `
# Cell metadata root.
CT_Metadata  0.. metadataTypes>CT_MetadataTypes metadataStrings>CT_MetadataStrings mdxMetadata>CT_MdxMetadata
             futureMetadata*>CT_FutureMetadata cellMetadata,valueMetadata>CT_MetadataBlocks $extLst

# Metadata types.
CT_MetadataTypes  0* metadataType!>CT_MetadataType ; @ count>number
CT_MetadataType   @ name! minSupportedVersion!>number
                  ghostRow,ghostCol,edit,delete,copy,pasteAll,pasteFormulas,pasteValues>boolean
                  pasteFormats,pasteComments,pasteDataValidation,pasteBorders,pasteColWidths>boolean
                  pasteNumberFormats,merge,splitFirst,splitAll,rowColShift,clearAll,clearFormats>boolean
                  clearContents,clearComments,assign,coerce,adjust,cellMeta>boolean

# Metadata strings.
CT_MetadataStrings  0* s!>CT_XStringElement ; @ count>number

# MDX metadata.
CT_MdxMetadata          0* mdx!>CT_Mdx ; @ count>number
CT_Mdx                  0 t>CT_MdxTuple ms>CT_MdxSet p>CT_MdxMemeberProp k>CT_MdxKPI ; @ n!>number f!
CT_MdxTuple             0* n>CT_MetadataStringIndex ; @ c,si,fi>number ct bc fc i,u,st,b>boolean
CT_MdxSet               0* n>CT_MetadataStringIndex ; @ ns!,c>number o
CT_MdxMemeberProp       @ n!,np!>number
CT_MdxKPI               @ n!,np!>number p!
CT_MetadataStringIndex  @ x!>number s>boolean

# Future metadata.
CT_FutureMetadata       0.. bk*>CT_FutureMetadataBlock $extLst ; @ name! count>number
CT_FutureMetadataBlock  0 $extLst

# Cell and value metadata blocks.
CT_MetadataBlocks  0* bk!>CT_MetadataBlock ; @ count>number
CT_MetadataBlock   0* rc!>CT_MetadataRecord
CT_MetadataRecord  @ t!,v!>number

# Comments.
CT_Comments     0.. authors!>CT_Authors commentList!>CT_CommentList $extLst ; @ qix:_id
CT_Authors      0* author>=string
CT_CommentList  0* comment>CT_Comment
CT_Comment      0.. text!>CT_Rst commentPr>CT_CommentPr ; @ ref! guid xr:uid authorId!,shapeId>number qix:_id
CT_CommentPr    0 anchor!>CT_ObjectAnchor
                ; @ locked,defaultSize,print,disabled,autoFill,autoLine,lockText,justLastX>boolean autoScale>boolean
                altText textHAlign textVAlign
`,
);
