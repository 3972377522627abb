/** Adds a close button to a page of the account service. It links to `address`, which the window handles. */
export default function addCloseButton(label: string, address: string): void {
  // `AccountPages` inserts the source of this function into a script for the page, so the body
  // can't use imports or anything else from outside it.
  const id = "zorvy-desktop-auth-close";
  // A second run in the same document changes nothing.
  if (document.getElementById(id)) return;
  const button = document.createElement("button");
  button.id = id;
  button.type = "button";
  button.title = label;
  button.setAttribute("aria-label", label);
  // The largest 32-bit integer as `zIndex` keeps the button above the page's own layers. A width
  // of 36px less twice 10px of padding leaves 16px, the size of the cross.
  const style = {
    position: "fixed",
    top: "18px",
    right: "16px",
    zIndex: "2147483647",
    width: "36px",
    height: "36px",
    padding: "10px",
    border: "0",
    borderRadius: "8px",
    background: "transparent",
    cursor: "pointer",
  };
  Object.assign(button.style, style);
  button.onpointerenter = () => (button.style.background = "rgba(0, 0, 0, 0.06)");
  button.onpointerleave = () => (button.style.background = "transparent");
  button.onclick = () => (location.href = address);

  const draw = (name: string, attributes: Record<string, string>) => {
    const element = document.createElementNS("http://www.w3.org/2000/svg", name);
    for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, value);
    return element;
  };
  // SVG elements need their namespace; made with `createElement`, they wouldn't be drawn.
  const cross = draw("svg", { viewBox: "0 0 16 16", width: "16", height: "16", style: "display: block" });
  cross.append(draw("path", { d: "M2 2 14 14M14 2 2 14", stroke: "#444", "stroke-width": "1.6", fill: "none" }));
  button.append(cross);
  document.body.append(button);
}
