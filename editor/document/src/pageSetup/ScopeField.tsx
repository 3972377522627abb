import { Select } from "@zorvy/design-system";
import { t } from "./messages.ts";
import { allSections, type Scope, sectionsIn } from "./sections.ts";

/** Selects the pages that a dialog applies to. Hidden if there is no choice. */
export function ScopeField({ scope, onChange }: { scope: Scope; onChange(scope: Scope): void }) {
  if (sectionsIn("section").length === allSections().length) return null;
  const items = (["section", "document"] as const).map((itemKey) => ({
    itemKey,
    label: t(`scope_${itemKey}`),
    testId: `scope-${itemKey}`,
  }));
  return <Select<Scope> label={t("scope")} testId="scope" items={items} selectedKey={scope} onChange={onChange} />;
}
