import { observable, runInAction } from "@zorvy/signals";
import { toError } from "@zorvy/utils";

/** The status of an action that a button starts. `TaskStatusView` shows it. */
export class TaskStatus {
  @observable.ref accessor value: "idle" | "running" | "success" | "error" = "idle";
  /** The message of the error with which the action failed. */
  @observable.ref accessor error: string | undefined;

  /** Runs an action. An error is shown and logged under `name`, such as "pdf.print", and isn't thrown. */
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
