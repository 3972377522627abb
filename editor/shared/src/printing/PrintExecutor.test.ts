// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { withResolvers } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { PrintExecutor } from "./PrintExecutor.ts";

const render = async () => new Blob(["%PDF"]);

// The toast store is shared by the tests, and the cases below count its toasts.
afterEach(() => {
  toastStore.toasts = [];
  vi.restoreAllMocks();
});

test("documents are printed one at a time, and can be printed again after a failure, which is shown", async () => {
  const executor = new PrintExecutor();
  const job = withResolvers<void>();
  const print = vi.fn(() => job.promise);
  const released = vi.spyOn(URL, "revokeObjectURL");
  executor.hooks = { print };
  const first = executor.execute(render);
  // Returns while the first job is still open, without printing. If it waited for its turn, the
  // test would hang here, because the job is only rejected afterwards.
  await executor.execute(render);
  job.reject(new Error("The channel has closed"));
  await first;
  expect([print.mock.calls.length, executor.printingCount]).toEqual([1, 0]);
  // `print` receives the URL of the PDF as its only argument, so equal calls mean that this URL
  // was released exactly once, even though printing failed.
  expect(released.mock.calls).toEqual(print.mock.calls);
  expect(toastStore.toasts).toMatchObject([{ feedback: "danger" }]);
});

// Each row has the end of the title, what happens to the frame, and the expected numbers of prints
// and toasts.
test.each([
  ["when the browser has printed", "load", 1, 0],
  ["at once when it can't be loaded", "error", 0, 1],
  ["at once when the print is aborted", "abort", 0, 0],
])(
  "without hooks, the browser prints in a frame, which is removed with its PDF %s",
  async (_, happening, prints, toasts) => {
    // The executor gets a plain element as its frame, so no PDF is loaded and the test decides
    // which event follows.
    const frame = document.createElement("div");
    const content = Object.assign(new EventTarget(), { print: vi.fn() });
    vi.spyOn(document, "createElement").mockReturnValueOnce(Object.assign(frame, { contentWindow: content }));
    const released = vi.spyOn(URL, "revokeObjectURL");
    const abort = new AbortController();
    const printing = new PrintExecutor().execute(render, abort.signal);
    // Rendering is asynchronous, so the frame must be attached before an event or an abort is sent
    // to it.
    await expect.poll(() => frame.isConnected).toBe(true);
    if (happening === "abort") abort.abort();
    else frame.dispatchEvent(new Event(happening));
    await printing;
    // Aborting has no effect once the browser's print dialog is open, which needs the frame.
    abort.abort();
    // After "load" this is [1, true], as the frame stays for the print dialog. The other two cases
    // give [0, false].
    expect([content.print.mock.calls.length, frame.isConnected]).toEqual([prints, prints > 0]);
    // Only the "load" case still has a frame to remove here. In the others the URL must not be
    // released a second time.
    content.dispatchEvent(new Event("afterprint"));
    expect([frame.isConnected, released.mock.calls.length, toastStore.toasts.length]).toEqual([false, 1, toasts]);
  },
);
