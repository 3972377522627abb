import { Select } from "@zorvy/design-system";
import { t } from "./messages.ts";
import { allSections, type Scope, sectionsIn } from "./sections.ts";

/** Asks which pages a dialog sets, in a document where that makes a difference. */
export function ScopeField({ scope, onChange }: { scope: Scope; onChange(scope: Scope): void }) {
  if (sectionsIn("section").length === allSections().length) return null;
  const items = (["section", "document"] as const).map((itemKey) => ({
    itemKey,
    label: t(`scope_${itemKey}`),
    testId: `scope-${itemKey}`,
  }));
  return <Select<Scope> label={t("scope")} testId="scope" items={items} selectedKey={scope} onChange={onChange} />;
}
