const SLICE_MS = 8;

/** Returns a function that waits for other tasks if the current one has run for longer than `SLICE_MS`. */
export function createYielder(): () => Promise<void> | undefined {
  let sliceEnd = performance.now() + SLICE_MS;
  return () => {
    if (performance.now() < sliceEnd) return undefined;
    return nextTask().then(() => {
      sliceEnd = performance.now() + SLICE_MS;
    });
  };
}

/** Uses a message, because browsers limit the timers of background tabs to one per second. */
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
