import { deleteBackward, revisionMode, setTracking, typeText } from "@zorvy/document-editor/testing";
import { service } from "@zorvy/signals";
import type { SharedText } from "./SharedText.ts";

/** Returns what Anna reads when she deletes what she had selected before Boris wrote into it and turned the tracking of changes on, or off. */
export async function deleteAfterSwitch(text: SharedText, isTracked: boolean): Promise<string> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  for (const user of users) user.run(() => service.instantiate(revisionMode));
  if (!isTracked) {
    boris.run(() => setTracking(true));
    await text.meet(...users);
  }
  anna.run(() => anna.editor.select("g[hij]kl"));
  boris.run(() => {
    boris.editor.select("gh|ijkl");
    typeText("X");
    setTracking(isTracked);
  });
  await text.meet(...users);
  anna.run(() => deleteBackward());
  await text.meet(...users);
  const [, read] = anna.text.split("¶");
  for (const user of users) user.close();
  text.forget();
  return read!;
}
