import type { DefinedNameNode } from "@zorvy/workbook";

/** Whether a name is one that users see. Programs keep others for themselves, as for the area to print. */
export function isUserName({ name = "", hidden }: DefinedNameNode): boolean {
  return !hidden && !/^_xl/i.test(name);
}
