import { relative } from "node:path";
import { afterEach } from "vitest";

// Adds the command that repeats a failed random test to its message.
afterEach(({ task }) => {
  for (const error of task.result?.errors ?? []) {
    if (!/\bseed \d/.test(`${task.name} ${error.message}`)) continue;
    const title = JSON.stringify(task.name.replace(/[^\w ]/g, "."));
    error.message += `\nRepeat it with: npx vitest run ${relative(".", task.file.filepath)} -t ${title}`;
  }
});
