/** How a document with tracked changes is shown. */
export const RevisionDisplayMode = {
  /** Everything, with a card for each change. */
  AllMarkup: "all_markup",
  /** Everything, without the cards. */
  InsertionsDeletions: "ins_del",
  /** As if all changes were accepted. */
  Final: "final",
  /** As if none had been made. */
  Original: "original",
} as const;

export type RevisionDisplayMode = (typeof RevisionDisplayMode)[keyof typeof RevisionDisplayMode];

export interface RevisionDisplay {
  /** Changed properties show their new values. */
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

/** What each mode means for the display. */
export const revisionDisplays: Readonly<Record<RevisionDisplayMode, RevisionDisplay>> = {
  all_markup: markup,
  ins_del: { ...markup, showsRevisionCards: false },
  final: { ...preview, hidesDeletions: true },
  original: { ...preview, appliesChanges: false, hidesInsertions: true },
};
