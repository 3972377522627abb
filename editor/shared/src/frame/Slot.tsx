import { observer } from "@zorvy/signals/react";
import { useMemo } from "react";
import { appStore } from "../app/AppStore.ts";
import { isShown, type SlotContent, type SlotName } from "../Feature.ts";
import { useObserved } from "../rendering/useObserved.ts";
import { frameStore } from "./FrameStore.ts";
import { OptionalUi } from "./OptionalUi.ts";

/** Shows what the features have for one place of the frame. */
export function Slot({ name }: { name: SlotName }) {
  const contents = useMemo(() => frameStore.placed(({ slots }) => slots?.[name]), [name]);
  // biome-ignore lint/suspicious/noArrayIndexKey: The list never changes.
  return contents.map((content, index) => <Content key={index} name={name} content={content} />);
}

const Content = observer(({ name, content }: { name: SlotName; content: SlotContent }) => {
  const { component: Component, size, needsNoDocument = !!size } = content;
  // Pages may be seen before there is a document to ask. Only what keeps room beside them matters by then.
  if (!useObserved(() => (needsNoDocument || appStore.isDocumentLoaded) && isShown(content), [content])) return null;
  const shown = <OptionalUi name={name}>{frameStore.parts && <Component />}</OptionalUi>;
  return size ? (
    <div className="zrv-reserved" style={size}>
      {shown}
    </div>
  ) : (
    shown
  );
});
