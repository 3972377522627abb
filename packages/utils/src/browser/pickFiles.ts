export interface PickFilesOptions {
  /** Type filters, such as ".docx" or "image/*". */
  accept?: string[];
  multiple?: boolean;
  signal?: AbortSignal;
}

/** Lets the user choose files. Returns an empty array if the user cancels or the signal aborts; never rejects. */
export function pickFiles({ accept = [], multiple = false, signal }: PickFilesOptions = {}): Promise<File[]> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve([]);
    const input = document.createElement("input");
    const finish = (files: Iterable<File>) => {
      signal?.removeEventListener("abort", cancel);
      input.remove();
      resolve([...files]);
    };
    const cancel = () => finish([]);
    input.type = "file";
    input.hidden = true;
    input.multiple = multiple;
    if (accept.length) input.accept = accept.join(",");
    signal?.addEventListener("abort", cancel);
    input.addEventListener("change", () => finish(input.files ?? []));
    input.addEventListener("cancel", cancel);
    document.body.append(input);
    input.click();
  });
}
