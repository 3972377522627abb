import { observer } from "@zorvy/signals/react";
import { useMemo } from "react";
import { appStore } from "../app/AppStore.ts";
import { isContributionShown, type SlotContent, type SlotName } from "../Feature.ts";
import { useObserved } from "../rendering/useObserved.ts";
import { frameStore } from "./FrameStore.ts";
import { OptionalUi } from "./OptionalUi.ts";

/** Renders the contributions of all features to one slot. */
export function Slot({ name }: { name: SlotName }) {
  const contents = useMemo(() => frameStore.contributions(({ slots }) => slots?.[name]), [name]);
  // biome-ignore lint/suspicious/noArrayIndexKey: The list never changes.
  return contents.map((content, index) => <Content key={index} name={name} content={content} />);
}

const Content = observer(({ name, content }: { name: SlotName; content: SlotContent }) => {
  const { component: Component, size, needsNoDocument = !!size } = content;
  // Before the document is loaded, only content with a reserved size is rendered, because it affects the layout.
  if (!useObserved(() => (needsNoDocument || appStore.isDocumentLoaded) && isContributionShown(content), [content]))
    return null;
  const shown = <OptionalUi name={name}>{frameStore.parts && <Component />}</OptionalUi>;
  return size ? (
    <div className="zrv-reserved" style={size}>
      {shown}
    </div>
  ) : (
    shown
  );
});
