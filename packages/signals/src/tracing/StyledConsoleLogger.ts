/**
 * Prints one trace entry as a collapsed console group: a header with symbol, tag and message, then
 * the time, any data and, on request, the call stack. Each call checks again whether a `window`
 * exists, and so chooses between CSS for `%c` and terminal escape codes.
 */
export type TraceLevel = "info" | "warn" | "error" | "log";

export interface StyledLogOptions {
  /** Whether to print the call stack. */
  trace?: boolean;
  /**
   * Printed as separate console arguments; if empty, there is no data line.
   */
  data?: unknown[];
}

const SYMBOLS = { info: "\u2139\uFE0F", warn: "\u26A0\uFE0F", error: "🚨", log: "" };
const SYMBOL_STYLE = "color: #fff; padding: 2px 4px; border-radius: 6px; font-weight: bold;";
const PAGE_STYLES = {
  info: `${SYMBOL_STYLE} background: #416481;`,
  warn: `${SYMBOL_STYLE} background: #807233;`,
  error: `${SYMBOL_STYLE} background: #5f3837;`,
  log: `${SYMBOL_STYLE} background: transparent;`,
  reset: "font-weight: normal;",
  bold: "font-weight: bold;",
};
const TERMINAL_STYLES = {
  info: "\u001B[34m",
  warn: "\u001B[33m",
  error: "\u001B[31m",
  log: "",
  reset: "\u001B[0m",
  bold: "\u001B[1m",
};

/** Prints a trace entry as a collapsed group, styled for the developer tools of a page or for a terminal. */
export class StyledConsoleLogger {
  get isBrowser(): boolean {
    return typeof window !== "undefined";
  }

  log(tag: string, message: string, level: TraceLevel, { trace = false, data = [] }: StyledLogOptions = {}): void {
    // An empty message stays empty, so that no colon follows the tag; "push" becomes ": push".
    const text = message && `: ${message}`;
    if (this.isBrowser) {
      const { [level]: symbolStyle, bold, reset } = PAGE_STYLES;
      // Each `%c` takes the next style, so the three styles must keep the order symbol, tag, text.
      console.groupCollapsed(`%c${SYMBOLS[level]}%c ${tag}%c${text}`, symbolStyle, bold, reset);
    } else {
      const { [level]: colour, bold, reset } = TERMINAL_STYLES;
      console.groupCollapsed(`${colour}${SYMBOLS[level]}${reset}`, `${bold}${tag}${reset}`, text);
    }
    console.log(...this.label("🕐 Time:"), new Date().toISOString());
    if (data.some((value) => typeof value === "string" && value.includes("\u001B"))) {
      // The console only shows colours in the first argument.
      console.log(...this.label("📦 Data:"));
      console.log(...data);
    } else if (data.length) console.log(...this.label("📦 Data:"), ...data);
    if (trace) console.trace(...this.label("🔍 Stack Trace:"));
    // Without this, later output of the console would be nested in this entry.
    console.groupEnd();
  }

  private label(text: string): string[] {
    return this.isBrowser
      ? [`%c${text}`, PAGE_STYLES.bold]
      : [`${TERMINAL_STYLES.bold}${text}${TERMINAL_STYLES.reset}`];
  }
}
