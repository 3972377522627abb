/*
 * Checks that the suffix lands before the extension, isn't added twice, and follows a dotfile's
 * whole name.
 */
import { expect, test } from "vitest";
import { recoveredFileName } from "./recoveredFileName.ts";

test.each([
  ["Отчёт 1.2.docx", "Отчёт 1.2 (восстановлено).docx"],
  ["Отчёт (восстановлено).docx", "Отчёт (восстановлено).docx"],
  [".notes", ".notes (восстановлено)"],
])("%s is restored as %s", (name, restored) => expect(recoveredFileName(name)).toBe(restored));
