import { ColorPicker } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";

interface ColorChoice {
  emptyLabel: string;
  /** Returns the current colour. Observed. */
  current(): string | undefined;
  /** Called with `undefined` for `emptyLabel`. */
  choose(color: string | undefined): void;
}

/** Creates the colour picker panel of a `Submenu`. */
export function createColorPanel({ emptyLabel, current, choose }: ColorChoice) {
  return observer(({ close }: { close(): void }) => (
    <ColorPicker
      value={current()}
      emptyLabel={emptyLabel}
      onChange={(color) => {
        close();
        choose(color);
      }}
    />
  ));
}
