import { service } from "@zorvy/signals";

/** The clipboard formats in a paste event. */
export interface PastedForms {
  plainText?: string;
  html?: string;
  image?: Blob;
  /** Only available in paste events, not through `navigator.clipboard`. */
  rtf?: string;
}

/**
 * In milliseconds: how long to wait for the paste event after the shortcut. Some browsers handle the shortcut in their
 * own menu first, and not all of them fire a paste event for every shortcut.
 */
const PASTE_TIMEOUT_MS = 1000;

/**
 * Paste events from the keyboard. Reading the clipboard directly needs permission, but a paste shortcut provides its
 * content in every browser.
 */
export class PasteEvents {
  /**
   * The clipboard content of the key event that is being handled. Resolves to `undefined` if the browser fires no paste
   * event.
   */
  current: Promise<PastedForms | undefined> | undefined;
  #permission: Pick<PermissionStatus, "state"> = { state: "granted" };

  /** Queries the permission to read the clipboard. Until that is known, the permission is assumed. */
  async start(): Promise<void> {
    try {
      this.#permission = await navigator.permissions.query({ name: "clipboard-read" as PermissionName });
    } catch {
      // Browsers that don't support this permission ask the user each time.
      this.#permission = { state: "prompt" };
    }
  }

  /** Whether all formats of the clipboard can be read at any time. */
  get mayRead(): boolean {
    return this.#permission.state === "granted";
  }

  /** Runs a paste action with `current` set. The default of the key event must not be prevented. */
  runWithEvent(run: () => void): void {
    this.current = nextPaste();
    run();
    this.current = undefined;
  }
}

export const pasteEvents = service(PasteEvents);

function nextPaste(): Promise<PastedForms | undefined> {
  return new Promise((resolve) => {
    const heard = new AbortController();
    const end = (forms?: PastedForms) => {
      heard.abort();
      clearTimeout(timer);
      resolve(forms);
    };
    const timer = setTimeout(end, PASTE_TIMEOUT_MS);
    const hear = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      end(event.clipboardData ? formsOf(event.clipboardData) : {});
    };
    window.addEventListener("paste", hear, { capture: true, signal: heard.signal });
  });
}

/** The data of an event is only available while the event is being handled. */
function formsOf(data: DataTransfer): PastedForms {
  const [plainText, html, rtf] = ["text/plain", "text/html", "text/rtf"].map((type) => data.getData(type));
  const image = [...data.files].find(({ type }) => type.startsWith("image/"));
  return { ...(plainText && { plainText }), ...(html && { html }), ...(rtf && { rtf }), ...(image && { image }) };
}
