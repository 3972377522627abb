/*
 * Declares the int2 elements that keep observations about a document's text, together with
 * similarity results and writing goals. Observations are tied to a text hash, a bookmark or the
 * entire document, and all three carry the same list of states, each with a required type and
 * value. Extension lists come from officeextlst.ts through the oel prefix.
 */
import { table } from "../types/table.ts";

// This table passes "qualified" where the others pass "plain", so a row copied between them does
// not keep its setting. CT_TextHash requires hashCode, but CT_Bookmark requires bookmarkName and
// may lack the hash. A type name too long for its column, such as CT_SimilaritySuggestionsForType,
// stands alone and its content follows on the indented line.
table(
  "int2",
  "qualified",
  `
$root                    intelligence>CT_Intelligence similarityCritique>CT_SimilarityCritique
                         similaritySummary>CT_SimilaritySummary goals>CT_Goals

# What was observed about stretches of text, bookmarks and the whole document.
CT_Intelligence          0.. observations>CT_Observations intelligenceSettings>CT_IntelligenceSettings
                         onDemandWorkflows>CT_OnDemandWorkflows extLst>oel:CT_ExtensionList
CT_Observations          0.. textHash*>CT_TextHash bookmark*>CT_Bookmark entireDocument*>CT_EntireDocument
                         extLst>oel:CT_ExtensionList
CT_TextHash              0.. state*>CT_State extLst>oel:CT_ExtensionList ; @ id! hashCode!
CT_Bookmark              0.. state*>CT_State extLst>oel:CT_ExtensionList
                         ; @ id! bookmarkName! invalidationBookmarkName hashCode qix:_id
CT_EntireDocument        0.. state*>CT_State extLst>oel:CT_ExtensionList ; @ id!
CT_State                 0 extLst>oel:CT_ExtensionList ; @ type! value!
CT_IntelligenceSettings  0 extLst>oel:CT_ExtensionList
CT_OnDemandWorkflows     0.. onDemandWorkflow*>CT_OnDemandWorkflow extLst>oel:CT_ExtensionList
CT_OnDemandWorkflow      0 extLst>oel:CT_ExtensionList ; @ type! paragraphVersions!>string[]

# Similarity checks and writing goals.
CT_SimilarityCritique    0.. source*>CT_SimilaritySource extLst>oel:CT_ExtensionList ; @ version>number context
CT_SimilaritySource      0.. suggestions*>CT_SimilaritySuggestionsForType extLst>oel:CT_ExtensionList
                         ; @ sourceType sourceTitle sourceUrl sourceSnippet
CT_SimilaritySuggestionsForType
                         0.. suggestion*>CT_SimilaritySuggestion extLst>oel:CT_ExtensionList ; @ citationType
CT_SimilaritySuggestion  0.. citationText!>=string extLst>oel:CT_ExtensionList ; @ citationStyle isIdentical>boolean
CT_SimilaritySummary     0 extLst>oel:CT_ExtensionList ; @ version>number runId
                         tilesCheckedInThisRun,totalNumOfTiles,similarityAnnotationCount,numWords>number
                         numFlaggedWords>number
CT_Goals                 0 extLst>oel:CT_ExtensionList ; @ version formality
`,
);
