/** How a document with revisions is displayed. */
export const RevisionDisplayMode = {
  /** Displays all revisions, with a card for each. */
  AllMarkup: "all_markup",
  /** Displays all revisions without cards. */
  InsertionsDeletions: "ins_del",
  /** Displays the document as if all revisions were accepted. */
  Final: "final",
  /** Displays the document as if all revisions were rejected. */
  Original: "original",
} as const;

export type RevisionDisplayMode = (typeof RevisionDisplayMode)[keyof typeof RevisionDisplayMode];

export interface RevisionDisplay {
  /** Whether changed properties are displayed with their new values. */
  readonly appliesChanges: boolean;
  readonly hidesInsertions: boolean;
  readonly hidesDeletions: boolean;
  readonly showsMarkup: boolean;
  readonly showsRevisionCards: boolean;
  readonly isEditable: boolean;
  readonly isPreviewMode: boolean;
}

const markup = {
  appliesChanges: true,
  hidesInsertions: false,
  hidesDeletions: false,
  showsMarkup: true,
  showsRevisionCards: true,
  isEditable: true,
  isPreviewMode: false,
};
const preview = { ...markup, showsMarkup: false, showsRevisionCards: false, isEditable: false, isPreviewMode: true };

/** The display settings of each mode. */
export const revisionDisplays: Readonly<Record<RevisionDisplayMode, RevisionDisplay>> = {
  all_markup: markup,
  ins_del: { ...markup, showsRevisionCards: false },
  final: { ...preview, hidesDeletions: true },
  original: { ...preview, appliesChanges: false, hidesInsertions: true },
};
