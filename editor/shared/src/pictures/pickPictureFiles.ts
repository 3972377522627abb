import { pickFiles } from "@zorvy/utils";
import { imageExtensions } from "../assets/imageExtensions.ts";
import type { PictureFile } from "./readPictureFile.ts";

/** Lets the user choose picture files. Returns an empty array if the user cancels. */
export async function pickPictureFiles(): Promise<PictureFile[]> {
  const extensions = [...Object.values(imageExtensions), "jpg"].map((extension) => `.${extension}`);
  const files = await pickFiles({ accept: [...Object.keys(imageExtensions), ...extensions], multiple: true });
  return files.map((blob) => ({ blob }));
}
