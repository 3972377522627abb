/** Returns the width and height in pixels that scroll bars take from the inside of an element. */
export function measureScrollbarSize(container: HTMLElement = document.body): { width: number; height: number } {
  try {
    const outer = document.createElement("div");
    const inner = document.createElement("div");
    outer.style.cssText = "visibility: hidden; overflow: scroll; position: absolute; width: 100px; height: 100px";
    inner.style.cssText = "width: 100%; height: 100%";
    outer.append(inner);
    container.append(outer);
    const size = {
      width: outer.offsetWidth - inner.offsetWidth,
      height: outer.offsetHeight - inner.offsetHeight,
    };
    outer.remove();
    return size;
  } catch (error) {
    console.error(error);
    return { width: 12, height: 12 };
  }
}
