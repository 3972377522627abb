import type { App } from "../app/App.ts";
import { SingleInstance } from "../app/SingleInstance.ts";

/** Does to the running application what a second start with these arguments does, without another process. */
export async function startAgain(app: App, commandLine: string[]): Promise<void> {
  const second = new SingleInstance(async () => {});
  second.acquire(app.path("userData"));
  await second.passOn({ commandLine, workingFolder: process.cwd() });
}
