import { observable } from "@zorvy/signals";

/** What the page around an editor says of its user and the document, or a developer in its place. */
export interface EditorSettings {
  readonly isB2b?: boolean;
  readonly isLumokoTeamSSO?: boolean;
  readonly isStaff?: boolean;
  /** The user manages the organisation. */
  readonly isAdmin?: boolean;
  /** The document is the user's own. */
  readonly isOwner?: boolean;
  /** The region whose services the user has, as the ending of its domains. */
  readonly tld?: string;
  /** The organisation that the user's mail address belongs to. */
  readonly qdmOrgId?: string;
  readonly isSharable?: boolean;
  readonly isPrintable?: boolean;
  readonly isDownloadable?: boolean;
  readonly isRecoverable?: boolean;
  /** The user is new here, and may go back to another editor. */
  readonly showOptOutOnboarding?: boolean;
  /** The editor that opens documents of this kind. */
  readonly mainEditor?: string;
  /** The editor that the user prefers; "only_office" is another one than this page. */
  readonly userEditor?: string;
}

class EditorSettingsStore {
  @observable.ref accessor values: EditorSettings = {};

  change(settings: EditorSettings): void {
    this.values = { ...this.values, ...settings };
  }
}

/** They stay as long as the page, whatever becomes of its services. */
export const editorSettings = new EditorSettingsStore();
