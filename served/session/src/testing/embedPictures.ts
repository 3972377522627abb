import type { StoredDocument } from "@zorvy/session-client/testing";
import { isPlainObject, pictureType, toBase64 } from "@zorvy/utils";
import { COLLECTION_FILE, COLLECTION_TYPES_FILE, EMBEDDED_USER_ID } from "../assets/embedded.ts";

/** Adds the pictures of a text document to its snapshot, and removes them as separate assets. */
export async function embedPictures({ files, assets }: StoredDocument): Promise<void> {
  const newIdOf = (id: string) => `${EMBEDDED_USER_ID}:${Number(id) + 1}`;
  const types: Record<string, [type: string, name: string]> = {};
  const contents: string[] = [];
  for (const [id, { bytes }] of assets) {
    const content = new Uint8Array(await bytes.arrayBuffer());
    types[newIdOf(id)] = [pictureType(content) ?? "application/octet-stream", ""];
    contents.push(newIdOf(id), toBase64(content));
  }
  assets.clear();
  files[COLLECTION_TYPES_FILE] = types;
  // A stream with a single line, which contains one sequence.
  files[COLLECTION_FILE] = [-23, ...contents, -3];
  const rename = (_: string, value: unknown) =>
    isPlainObject(value) && value._typeName === "AssetRef" ? { ...value, id: newIdOf(`${value.id}`) } : value;
  files["chunk0.json"] = JSON.parse(JSON.stringify(files["chunk0.json"]), rename);
}
