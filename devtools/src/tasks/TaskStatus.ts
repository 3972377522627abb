import { observable, runInAction } from "@zorvy/signals";
import { toError } from "@zorvy/utils";

/** How far the action behind a button is. `TaskNote` shows it. */
export class TaskStatus {
  @observable.ref accessor value: "idle" | "running" | "success" | "error" = "idle";
  /** Why it failed. */
  @observable.ref accessor error: string | undefined;

  /** Runs an action under a name for the console, as "pdf.print". A failure is shown and doesn't reach the caller. */
  async run(name: string, action: () => unknown): Promise<void> {
    this.#set("running");
    try {
      await action();
      this.#set("success");
    } catch (error) {
      console.error(`[devtools] ${name} failed:`, error);
      this.#set("error", toError(error).message);
    }
  }

  reset(): void {
    this.#set("idle");
  }

  #set(value: TaskStatus["value"], error?: string): void {
    runInAction(() => {
      this.value = value;
      this.error = error;
    });
  }
}
