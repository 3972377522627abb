import type { App } from "../app/App.ts";
import { SingleInstance } from "../app/SingleInstance.ts";

/** Simulates a second launch of the running application with these arguments, without starting a process. */
export async function simulateSecondLaunch(app: App, commandLine: string[]): Promise<void> {
  const second = new SingleInstance(async () => {});
  second.acquire(app.path("userData"));
  await second.forward({ commandLine, workingFolder: process.cwd() });
}
