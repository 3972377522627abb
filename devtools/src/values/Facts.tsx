/*
 * Turns a record of strings into a description list; the keyed Fragment holds each pair without an
 * extra element.
 */
import { Fragment } from "react";
import "./Facts.css";

/** A list of names and values. */
export function Facts({ facts }: { facts: Readonly<Record<string, string>> }) {
  return (
    <dl className="zrv-devtools-facts">
      {Object.entries(facts).map(([name, value]) => (
        <Fragment key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </Fragment>
      ))}
    </dl>
  );
}
