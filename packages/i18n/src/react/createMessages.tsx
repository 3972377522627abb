import { createElement, Fragment, type ReactNode } from "react";
import { type Catalogue, createMessages as createTexts, type Messages } from "../createMessages.ts";

export interface MessageProps<Key extends string> {
  id: Key;
  /** The values of the placeholders. The value of a tag is a function: `{ bold: (text) => <b>{text}</b> }`. */
  values: Readonly<Record<string, Date | ReactNode | ((text: ReactNode) => ReactNode)>>;
}

/** Creates the texts of a component: `t` for plain texts, and the component `Message` for texts with tags. */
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

/** Joins nodes into one. In an array, elements would need keys. */
function inOrder(nodes: ReactNode[]): ReactNode {
  return createElement(Fragment, null, ...nodes);
}
