import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { DefinedNameNode } from "@zorvy/workbook";

const { t } = createMessages({
  title: {
    ru: "Имя «{name}» теперь «{newName}»",
    en: "The name “{name}” is now “{newName}”",
    tr: "“{name}” adı artık “{newName}”",
    kk: "«{name}» атауы енді «{newName}»",
  },
  reason: {
    ru: "Другой пользователь одновременно дал то же имя другим ячейкам.",
    en: "Another user gave the same name to other cells at the same moment.",
    tr: "Başka bir kullanıcı aynı anda başka hücrelere aynı adı verdi.",
    kk: "Басқа пайдаланушы дәл сол сәтте басқа ұяшықтарға осындай атау берді.",
  },
});

/** Tells the user how the names are called that he has just given, where others were faster to give these to other cells. */
export function tellOfNewNames(given: readonly EditInstruction[], present: readonly EditInstruction[]): void {
  const [old, names] = [given, present].map(definedNamesIn) as [DefinedNameNode[], DefinedNameNode[]];
  // Otherwise others have left no place for some.
  if (old.length !== names.length) return;
  for (const [at, { name = "" }] of old.entries()) {
    const { name: newName = "" } = names[at]!;
    if (newName === name) continue;
    const title = t("title", { name, newName });
    toastStore.create({ id: `new-name-${newName}`, feedback: "warning", title, children: t("reason") });
  }
}

/** The defined names that a bundle adds. */
export function definedNamesIn(bundle: readonly EditInstruction[]): DefinedNameNode[] {
  return bundle.flatMap((step) =>
    step.t === SheetOp.InsertElement && step.path[1] === "definedNames" ? (step.content as DefinedNameNode) : [],
  );
}
