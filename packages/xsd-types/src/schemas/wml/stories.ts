/*
 * Types the top elements of word processing content and the containers below them: body, headers
 * and footers, notes, comments, text boxes and building blocks. $root pairs each top element with
 * its type. The containers of text share $story, which is $block plus altChunk, so a block element
 * added there becomes possible in all of them.
 */
import { table } from "../../types/table.ts";

// sectPr stands at 1 in CT_Body, after the repeatable story at 0, so it follows the last block.
// docPartBody uses CT_Body too, so a change to the body also affects building blocks. CT_DocPartPr
// has a plain 0, without dots or star: its fields share one position, so no order is set among
// them, and each occurs at most once.
table(
  "w",
  "qualified",
  `
$root                document>CT_Document glossaryDocument>CT_GlossaryDocument hdr,ftr>CT_HdrFtr comments>CT_Comments
                     footnotes>CT_Footnotes endnotes>CT_Endnotes styles>CT_Styles numbering>CT_Numbering
                     settings>CT_Settings webSettings>CT_WebSettings fonts>CT_FontsList recipients>CT_Recipients
                     txbxContent>CT_TxbxContent

# The main document. The background keeps whatever else it holds in front of its drawing.
CT_Document          0.. background>CT_Background body>CT_Body ; @ conformance mc:Ignorable
CT_Background        0* ? ; 1 drawing>CT_Drawing ; @ color $themeColor
CT_Body              0* $story ; 1 sectPr>CT_SectPr ; @ qix:_id

# Headers and footers, notes, comments, text boxes.
$story               $block altChunk>CT_AltChunk
CT_HdrFtr            0* $story ; @ qix:_id
CT_Footnotes         0* footnote>CT_FtnEdn
CT_Endnotes          0* endnote>CT_FtnEdn
CT_FtnEdn            0* $story ; @ type id!>number
CT_Comments          0* comment>CT_Comment
CT_Comment           0* $story ; @ id!>number author!>rawString date initials>rawString qix:_id qix:copyOf
CT_TxbxContent       0* $story

# Content in another format, in a part of its own.
CT_AltChunk          0 altChunkPr>CT_AltChunkPr ; @ r:id
CT_AltChunkPr        0 matchSrc>CT_OnOff

# Building blocks.
CT_GlossaryDocument  0.. background>CT_Background docParts>CT_DocParts
CT_DocParts          0* docPart>CT_DocPart
CT_DocPart           0.. docPartPr>CT_DocPartPr docPartBody>CT_Body
CT_DocPartPr         0 name>CT_DocPartName style>CT_String category>CT_DocPartCategory types>CT_DocPartTypes
                     behaviors>CT_DocPartBehaviors description>CT_String guid>CT_Guid
CT_DocPartName       @ val!>rawString decorated>boolean
CT_DocPartCategory   0.. name!>CT_String gallery!>CT_DocPartGallery
CT_DocPartGallery    @ val!
CT_DocPartTypes      0* type>CT_DocPartType ; @ all>boolean
CT_DocPartType       @ val!
CT_DocPartBehaviors  0* behavior>CT_DocPartBehavior
CT_DocPartBehavior   @ val!
`,
);
