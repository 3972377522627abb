import { Tabs as Base } from "@base-ui/react/tabs";
import type { ReactNode } from "react";
import "./panels.css";

export interface TabsProps<Key extends string> {
  /** The accessible name. */
  label: string;
  items: readonly { itemKey: Key; label: string; testId?: string }[];
  selectedKey: Key;
  onChange(key: Key): void;
  /** The content of the selected tab. Its children are 12 px apart. */
  children: ReactNode;
}

/** The tabs of a dialog or panel. */
export function Tabs<Key extends string>({ label, items, selectedKey, onChange, children }: TabsProps<Key>) {
  return (
    <Base.Root value={selectedKey} onValueChange={(key) => onChange(key)}>
      <Base.List className="tessel-tabs" aria-label={label} activateOnFocus>
        {items.map(({ itemKey, label, testId }) => (
          <Base.Tab key={itemKey} className="tessel-tab" value={itemKey} data-testid={testId}>
            {label}
          </Base.Tab>
        ))}
      </Base.List>
      <Base.Panel key={selectedKey} className="tessel-tab-page" value={selectedKey} tabIndex={-1}>
        {children}
      </Base.Panel>
    </Base.Root>
  );
}
