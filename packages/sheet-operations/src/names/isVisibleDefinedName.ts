import type { DefinedNameNode } from "@zorvy/workbook";

/** Whether users can see a name. Programs reserve others, for example for the print area. */
export function isVisibleDefinedName({ name = "", hidden }: DefinedNameNode): boolean {
  return !hidden && !/^_xl/i.test(name);
}
