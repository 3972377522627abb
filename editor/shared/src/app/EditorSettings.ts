import { observable } from "@zorvy/signals";

/** Information about the user and the document from the host page, or from a developer. */
export interface EditorSettings {
  readonly isB2b?: boolean;
  readonly isLumokoTeamSSO?: boolean;
  readonly isStaff?: boolean;
  /** Whether the user manages the organisation. */
  readonly isAdmin?: boolean;
  /** Whether the user owns the document. */
  readonly isOwner?: boolean;
  /** The top-level domain of the user's region. */
  readonly tld?: string;
  /** The organisation to which the user's email address belongs. */
  readonly qdmOrgId?: string;
  readonly isSharable?: boolean;
  readonly isPrintable?: boolean;
  readonly isDownloadable?: boolean;
  readonly isRecoverable?: boolean;
  /** Whether the user is new to this editor and can switch back to another one. */
  readonly showOptOutOnboarding?: boolean;
  /** The editor that opens documents of this kind. */
  readonly mainEditor?: string;
  /** The user's preferred editor; "only_office" means a different editor than this one. */
  readonly userEditor?: string;
}

class EditorSettingsStore {
  @observable.ref accessor values: EditorSettings = {};

  change(settings: EditorSettings): void {
    this.values = { ...this.values, ...settings };
  }
}

/** Not a service, because the settings must outlive the services. */
export const editorSettings = new EditorSettingsStore();
