/*
 * Registers the root elements of the dcterms prefix and declares no type, because they all have
 * the open target "?".
 */
import { table } from "../types/table.ts";

// A target applies only to the comma list directly before it, so each line ends with its own ">?".
// A name added behind the last target needs one too.
table(
  "dcterms",
  "plain",
  `
$root  alternative,tableOfContents,abstract,created,valid,available,issued,modified,dateAccepted,dateCopyrighted>?
       dateSubmitted,extent,medium,isVersionOf,hasVersion,isReplacedBy,replaces,isRequiredBy,requires,isPartOf,hasPart>?
       isReferencedBy,references,isFormatOf,hasFormat,conformsTo,spatial,temporal,audience,mediator,educationLevel>?
       accessRights,bibliographicCitation>?
`,
);
