/*
 * Renders a record as a `dl`, one term and description for each entry, in the order of
 * `Object.entries`.
 */
import { Fragment } from "react";
import "./FactList.css";

/** A list of names and values. */
export function FactList({ facts }: { facts: Readonly<Record<string, string>> }) {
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
