import { service } from "@zorvy/signals";

/** The forms of a copy that browsers hand over with a key that pastes. */
export interface PastedForms {
  plainText?: string;
  html?: string;
  image?: Blob;
  /** Only with a key. A page can't read it by itself. */
  rtf?: string;
}

/** Some browsers ask their own menu about a key first, and not every one pastes by each of the keys. */
const PATIENCE_MS = 1000;

/**
 * What the user pastes by key. A page may read the clipboard by itself only where the user has allowed that, but with
 * such a key every browser hands over what is on it.
 */
export class PasteEvents {
  /** What the key brings that is being handled. It's undefined in the end where the browser hands nothing over. */
  current: Promise<PastedForms | undefined> | undefined;
  #permission: Pick<PermissionStatus, "state"> = { state: "granted" };

  /** Finds out whether the page may read the clipboard. Until that is known, it tries to. */
  async start(): Promise<void> {
    try {
      this.#permission = await navigator.permissions.query({ name: "clipboard-read" as PermissionName });
    } catch {
      // Browsers that don't know this permission ask the user each time.
      this.#permission = { state: "prompt" };
    }
  }

  /** Whether the page can have all forms of what is on the clipboard, whenever it wants. */
  get mayRead(): boolean {
    return this.#permission.state === "granted";
  }

  /** Runs what a key pastes by, with `current`. The browser's own handling of that key has to follow. */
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
    const timer = setTimeout(end, PATIENCE_MS);
    const hear = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      end(event.clipboardData ? formsOf(event.clipboardData) : {});
    };
    window.addEventListener("paste", hear, { capture: true, signal: heard.signal });
  });
}

/** An event has its data only while it is handled. */
function formsOf(data: DataTransfer): PastedForms {
  const [plainText, html, rtf] = ["text/plain", "text/html", "text/rtf"].map((type) => data.getData(type));
  const image = [...data.files].find(({ type }) => type.startsWith("image/"));
  return { ...(plainText && { plainText }), ...(html && { html }), ...(rtf && { rtf }), ...(image && { image }) };
}
