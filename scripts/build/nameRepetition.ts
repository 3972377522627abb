import { relative } from "node:path";
import { afterEach } from "vitest";

// Adds the command that repeats a random series to the message of a test that failed in one.
afterEach(({ task }) => {
  for (const error of task.result?.errors ?? []) {
    if (!/\bseed \d/.test(`${task.name} ${error.message}`)) continue;
    const title = JSON.stringify(task.name.replace(/[^\w ]/g, "."));
    error.message += `\nRepeat it with: npx vitest run ${relative(".", task.file.filepath)} -t ${title}`;
  }
});
