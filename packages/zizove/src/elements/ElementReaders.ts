import type { TypedElement, TypeName } from "@zorvy/xsd-types";

/** Functions that read elements, by type and tag: `"w:CT_P p"`. */
export type ReadersByElement<Read> = { readonly [element in `${TypeName} ${string}`]?: Read };

/** Finds the function that reads an element. */
export class ElementReaders<Read> {
  readonly #byTag = new Map<string, { type: string; read: Read }>();

  constructor(readers: ReadersByElement<Read>) {
    for (const [element, read] of Object.entries(readers)) {
      const [type, tag] = element.split(" ") as [string, string];
      this.#byTag.set(tag, { type, read: read as Read });
    }
  }

  /** Returns `undefined` for an element that the model has no node for. */
  find({ __tag, __type }: TypedElement): Read | undefined {
    const reader = this.#byTag.get(__tag!);
    return reader?.type === __type ? reader!.read : undefined;
  }
}
