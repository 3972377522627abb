/** Pages that open ports through `testBridge`, by file name. */
export const testPages = {
  "page.html": `<!doctype html><title>Page</title><script src="page.js"></script>
    <body><a id="away" href="other.html">away</a><a id="blank" target="_blank" href="https://example.com/">new</a>`,
  "other.html": "<!doctype html><title>Other</title>",
  "frame.html": `<!doctype html><title>Frame</title><script src="page.js"></script>`,
  "page.js": `
    function openPort(channel, message) {
      const { port1, port2 } = new MessageChannel();
      postMessage({ channel, message }, "*", [port2]);
      return port1;
    }
    function nextMessage(port) {
      return new Promise((resolve) => {
        port.addEventListener("message", ({ data }) => resolve(data), { once: true });
        // A port that has started drops messages that arrive before a listener is added.
        port.start();
      });
    }`,
};
