import { createElement, Fragment, type ReactNode } from "react";
import { type Catalogue, createMessages as createTexts, type Messages } from "../createMessages.ts";

export interface MessageProps<Key extends string> {
  id: Key;
  /** What stands for the text's placeholders and, as a function, for its tags: `{ bold: (text) => <b>{text}</b> }`. */
  values: Readonly<Record<string, Date | ReactNode | ((text: ReactNode) => ReactNode)>>;
}

/** Declares the texts of a component: `t` for plain ones, the element `Message` for those with tags. */
export function createMessages<Key extends string>(catalogue: Catalogue<Key>) {
  const messages = createTexts(catalogue);
  return { t: messages.t, Message: (props: MessageProps<Key>) => renderMessage(messages, props) };
}

function renderMessage<Key extends string>({ rich }: Messages<Key>, { id, values }: MessageProps<Key>): ReactNode {
  const entries = Object.entries(values).map(([name, value]) => [
    name,
    typeof value === "function" ? (chunks: ReactNode[]) => value(inOrder(chunks)) : value,
  ]);
  return inOrder(rich<ReactNode>(id, Object.fromEntries(entries)));
}

/** Joins nodes into one; as a list, elements among them would need keys. */
function inOrder(nodes: ReactNode[]): ReactNode {
  return createElement(Fragment, null, ...nodes);
}
