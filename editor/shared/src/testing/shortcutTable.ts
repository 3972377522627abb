import { actionTable } from "../actions/ActionTable.ts";
import type { Feature } from "../Feature.ts";

const HEAD = `# Keys

A test writes this table from the actions of all features: \`npx vitest run features.test.ts -u\`. A feature stands in the module
of its name. Of several actions for a key, the first that is possible runs.

`;

/** Returns the shortcuts of an editor as a Markdown table, with the action and the module of its feature. */
export function shortcutTable(features: Readonly<Record<string, Feature>>): string {
  const rows = Object.entries(features).flatMap(([feature, { actions = [] }]) =>
    actions.flatMap(({ keys = [], name }) => keys.map((key) => [key, name, feature] as const)),
  );
  // Actions that share a shortcut stay in the order of their priority.
  rows.sort(([first], [second]) => (first < second ? -1 : first > second ? 1 : 0));
  const table = [["key", "action", "feature"], ["", "", ""], ...rows];
  const widths = [0, 1, 2].map((column) => Math.max(...table.map((row) => row[column]!.length)));
  const lineOf = (row: readonly string[], index: number) =>
    `| ${row.map((text, column) => text.padEnd(widths[column]!, index === 1 ? "-" : " ")).join(" | ")} |\n`;
  return HEAD + table.map(lineOf).join("");
}

/** Returns the shortcuts for which several actions are currently enabled. Only the first one would ever run. */
export function conflictingKeys(): string[] {
  const keys = new Set(actionTable.actions.flatMap(({ keys = [] }) => keys));
  return [...keys].flatMap((key) => {
    const able = actionTable.boundTo(key).filter((action) => actionTable.isEnabled(action));
    return able.length > 1 ? [`${key}: ${able.map(({ name }) => name).join(", ")}`] : [];
  });
}
