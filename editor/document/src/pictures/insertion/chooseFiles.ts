import { imageExtensions } from "./imageTypes.ts";

/** Lets the user choose files of pictures. None when the dialog is dismissed. */
export function chooseFiles(): Promise<File[]> {
  const accept = Object.keys(imageExtensions).join();
  const input = Object.assign(document.createElement("input"), { type: "file", multiple: true, accept });
  return new Promise((resolve) => {
    input.onchange = input.oncancel = () => resolve([...input.files!]);
    input.click();
  });
}
