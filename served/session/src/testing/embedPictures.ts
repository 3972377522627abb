import type { StoredDocument } from "@zorvy/session-client/testing";
import { isPlainObject, pictureType, toBase64 } from "@zorvy/utils";
import { COLLECTION_FILE, COLLECTION_TYPES_FILE, EMBEDDED } from "../assets/embedded.ts";

/** Lets the snapshot of a text document bring its pictures with it. They can't be had one by one any more. */
export async function embedPictures({ files, assets }: StoredDocument): Promise<void> {
  const newIdOf = (id: string) => `${EMBEDDED}:${Number(id) + 1}`;
  const types: Record<string, [type: string, name: string]> = {};
  const contents: string[] = [];
  for (const [id, { bytes }] of assets) {
    const content = new Uint8Array(await bytes.arrayBuffer());
    types[newIdOf(id)] = [pictureType(content) ?? "application/octet-stream", ""];
    contents.push(newIdOf(id), toBase64(content));
  }
  assets.clear();
  files[COLLECTION_TYPES_FILE] = types;
  // A stream of a single line, which holds one sequence.
  files[COLLECTION_FILE] = [-23, ...contents, -3];
  const rename = (_: string, value: unknown) =>
    isPlainObject(value) && value._typeName === "AssetRef" ? { ...value, id: newIdOf(`${value.id}`) } : value;
  files["chunk0.json"] = JSON.parse(JSON.stringify(files["chunk0.json"]), rename);
}
