/*
 * Declares the extended document properties, whose children all stand at place 0 and so have no
 * order among themselves; HeadingPairs, TitlesOfParts and HLinks wrap a vt:vector, whose own
 * baseType tells what it contains.
 */
import { table } from "../types/table.ts";

table(
  "ep",
  "plain",
  `
$root  Properties>CT_Properties

CT_Properties     0 Template,Manager,Company>=string Pages,Words,Characters>=number PresentationFormat>=string
                  Lines,Paragraphs,Slides,Notes,TotalTime,HiddenSlides,MMClips>=number ScaleCrop>=boolean
                  HeadingPairs>CT_VectorVariant TitlesOfParts>CT_VectorLpstr LinksUpToDate>=boolean
                  CharactersWithSpaces>=number SharedDoc>=boolean HyperlinkBase>=string HLinks>CT_VectorVariant
                  HyperlinksChanged>=boolean DigSig>CT_DigSigBlob Application,AppVersion>=string DocSecurity>=number
CT_VectorVariant  0 vt:vector!>vt:CT_Vector
CT_VectorLpstr    0 vt:vector!>vt:CT_Vector
CT_DigSigBlob     0 vt:blob!>=string
`,
);
