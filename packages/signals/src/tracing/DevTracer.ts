import { service } from "../services/service.ts";
import { StyledConsoleLogger, type TraceLevel } from "./StyledConsoleLogger.ts";

const styledLogger = new StyledConsoleLogger();

/**
 * Decides whether trace entries are printed: by default only in renderers whose settings have an environment other than
 * "production".
 */
export class DevTracer {
  static enabled = true;

  RequireWindow = true;
  RequireAppSettings = true;
  RequireDevEnvironment = true;
  Prefix = "";
  /** Whether entries include the call stack. */
  Trace = true;

  shouldLog(): boolean {
    const page = typeof window === "undefined" ? undefined : window;
    const settings = (page as { AppSettings?: { environment?: string } } | undefined)?.AppSettings;
    if (this.RequireWindow && !page) return false;
    if (this.RequireAppSettings && !settings) return false;
    if (this.RequireDevEnvironment && settings?.environment === "production") return false;
    return DevTracer.enabled;
  }

  trace(tag: string, message: string, level: TraceLevel = "log", ...data: unknown[]): void {
    if (this.shouldLog()) styledLogger.log(this.Prefix + tag, message, level, { trace: this.Trace, data });
  }
}

export const devTracer = service(DevTracer);

/**
 * Prints a trace entry for developers, such as `devTraceStyled("EGWalker.EventGraph", "push", event)`. Never written to
 * log files.
 */
export function devTraceStyled(tag: string, message = "", ...data: unknown[]): void {
  devTracer.trace(tag, message, "log", ...data);
}

devTraceStyled.info = (tag: string, message = "", ...data: unknown[]) => devTracer.trace(tag, message, "info", ...data);
devTraceStyled.warn = (tag: string, message = "", ...data: unknown[]) => devTracer.trace(tag, message, "warn", ...data);
devTraceStyled.error = (tag: string, message = "", ...data: unknown[]) =>
  devTracer.trace(tag, message, "error", ...data);
