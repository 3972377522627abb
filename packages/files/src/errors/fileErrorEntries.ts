/*
 * Turns the code and context of a failure into texts and buttons for the user. A catalogue holds
 * the usual keys for each code, and a reason in the context's metadata can replace some of them.
 * The merged entry then serves two purposes: a complete dialog message, whose title and buttons
 * also depend on the operation, or a single text for a list of failures. Keys are translated only
 * when a message is requested, so the tables don't depend on the language.
 */
import type { DialogButton, DialogEntry } from "@zorvy/utils";
import type { FileErrorCode } from "./FileErrorCode.ts";
import { type FileErrorContext, isReadLike, isWriteLike } from "./FileErrorContext.ts";
import { type FileErrorText, t } from "./messages.ts";

/**
 * These names also serve as keys of the button texts, so a new button needs a text as well as a
 * role.
 */
type Button = "close" | "cancel" | "understood" | "save_as" | "try_again";

/** The keys of a message's texts. */
interface Entry {
  severity: DialogEntry["severity"];
  titleKey: FileErrorText;
  whyKey: FileErrorText;
  /**
   * In the order in which the dialog entry lists them.
   */
  buttons: readonly Button[];
}

/**
 * Buttons with the same role differ only in their text.
 */
const ROLES: Readonly<Record<Button, DialogButton["role"]>> = {
  close: "CANCEL",
  cancel: "CANCEL",
  understood: "CANCEL",
  save_as: "SAVE_AS",
  try_again: "PLAIN",
};

const entry = (
  severity: Entry["severity"],
  titleKey: FileErrorText,
  whyKey: FileErrorText,
  ...buttons: Button[]
): Entry => ({
  severity,
  titleKey,
  whyKey,
  buttons,
});

/** The messages for the failures of file operations. */
const errorCatalogue: Readonly<Record<FileErrorCode, Entry>> = {
  PERMISSION_DENIED_READ: entry("ERROR", "open_failed", "access_denied", "close"),
  PERMISSION_DENIED_WRITE: entry("WARNING", "save_failed", "access_denied", "save_as", "cancel"),
  FILE_NOT_FOUND: entry("ERROR", "not_found", "not_found_why", "close"),
  FILE_ALREADY_EXISTS: entry("WARNING", "name_taken", "name_taken_why", "save_as", "cancel"),
  FILE_IS_DIRECTORY: entry("ERROR", "folder_chosen", "folder_chosen_why", "close"),
  FILE_IS_LOCKED: entry("WARNING", "open_failed", "locked_why", "save_as", "close"),
  FILE_CORRUPTED: entry("ERROR", "damaged", "damaged_why", "close"),
  FILE_PASSWORD_PROTECTED: entry("ERROR", "protected", "protected_why", "close"),
  FILE_TOO_LARGE: entry("WARNING", "save_failed", "too_large_why", "cancel"),
  DISK_FULL: entry("WARNING", "disk_full", "disk_full_why", "save_as", "cancel"),
  DISK_QUOTA_EXCEEDED: entry("WARNING", "save_failed", "quota_why", "save_as", "cancel"),
  PATH_TOO_LONG: entry("ERROR", "path_too_long", "path_too_long_why", "save_as", "cancel"),
  INVALID_PATH: entry("WARNING", "invalid_path", "invalid_path_why", "save_as", "cancel"),
  READ_ERROR: entry("ERROR", "open_failed", "read_error_why", "close"),
  WRITE_ERROR: entry("WARNING", "save_failed", "write_error_why", "save_as", "cancel"),
  TIMEOUT: entry("WARNING", "timeout", "timeout_why", "understood"),
  UNSUPPORTED_FORMAT: entry("ERROR", "open_failed", "unsupported_why", "close"),
  SYSTEM_ERROR: entry("ERROR", "system_error", "system_error_why", "cancel"),
  OUT_OF_MEMORY: entry("CRITICAL", "out_of_memory", "out_of_memory_why", "understood"),
  TOO_MANY_OPEN_FILES: entry("ERROR", "too_many_files", "too_many_files_why", "understood"),
  OPERATION_TIMEOUT: entry("WARNING", "not_responding", "not_responding_why", "try_again", "save_as", "cancel"),
  UNKNOWN: entry("ERROR", "unknown", "unknown_why", "cancel"),
};

/** More specific texts for the reasons in `metadata` of the context. */
const reasons: Readonly<Record<string, Partial<Entry>>> = {
  "legacy-office-format": { whyKey: "old_format_why" },
  "empty-file": { whyKey: "empty_why" },
  "other-contents": { whyKey: "other_contents_why" },
  "open-in-other-window": { titleKey: "shown_elsewhere", whyKey: "shown_elsewhere_why" },
};

/** Titles that don't contain the reason of the failure. */
const VAGUE_TITLES: ReadonlySet<FileErrorText> = new Set([
  "open_failed",
  "save_failed",
  "folder_chosen",
  "system_error",
  "unknown",
]);

/**
 * The later spread wins, so a reason replaces only the keys it names: "open-in-other-window"
 * changes both texts of `FILE_ALREADY_EXISTS` but keeps its severity and buttons. A missing or
 * unlisted reason finds nothing, and spreading `undefined` changes nothing.
 */
const entryOf = (code: FileErrorCode, { metadata }: FileErrorContext): Entry => ({
  ...errorCatalogue[code],
  ...reasons[String(metadata?.reason)],
});

/** Returns the text with the reason of a failure, for a list of failures. */
export function fileErrorCause(code: FileErrorCode, context: FileErrorContext): string {
  const { titleKey, whyKey } = entryOf(code, context);
  // `DISK_FULL` returns its title, which already states the reason, while `FILE_IS_LOCKED` has the
  // vague title `open_failed` and returns `locked_why`. The operation can be ignored here, because
  // the titles it could select are both vague.
  return t(VAGUE_TITLES.has(titleKey) ? whyKey : titleKey);
}

/**
 * Returns the message for a failure. If it can occur both on opening and on saving, the title says which has failed.
 */
export function fileErrorEntry(code: FileErrorCode, context: FileErrorContext): DialogEntry {
  const { severity, titleKey, whyKey, buttons } = entryOf(code, context);
  const { operation } = context;
  // Only a save can be repeated under another name.
  const offered = buttons.filter((button) => button !== "save_as" || isWriteLike(operation));
  // A locked file on "write" gets the title `save_failed` and the buttons `save_as` and `close`.
  // On "read" it gets `open_failed` and only `close`.
  return {
    severity,
    title: t(code === "FILE_TOO_LARGE" || code === "FILE_IS_LOCKED" ? titleOf(operation, titleKey) : titleKey),
    description: t(whyKey),
    buttons: offered.map((button) => ({ role: ROLES[button], text: t(button) })),
  };
}

/**
 * An operation that is missing or of neither kind, such as "delete", keeps the title from the
 * catalogue or the reason.
 */
function titleOf(operation: string | undefined, usual: FileErrorText): FileErrorText {
  if (isReadLike(operation)) return "open_failed";
  return isWriteLike(operation) ? "save_failed" : usual;
}
