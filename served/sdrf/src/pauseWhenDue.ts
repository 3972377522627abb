const SLICE_MS = 8;

/** Makes a function that lets other work have its turn once this one has gone on for a while. */
export function pauseWhenDue(): () => Promise<void> | undefined {
  let sliceEnd = performance.now() + SLICE_MS;
  return () => {
    if (performance.now() < sliceEnd) return undefined;
    return nextTask().then(() => {
      sliceEnd = performance.now() + SLICE_MS;
    });
  };
}

/** Browsers let the timers of a page in the background run once a second. Messages aren't held up. */
function nextTask(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
