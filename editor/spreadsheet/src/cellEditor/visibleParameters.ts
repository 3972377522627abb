import type { FunctionHelpEntry } from "@zorvy/formulas";

type ParameterHelp = FunctionHelpEntry["params"][number];

export interface ShownParameter {
  readonly name: string;
  /** `undefined` for an ellipsis. */
  readonly help?: ParameterHelp;
  readonly isActive: boolean;
}

const MORE: ShownParameter = { name: "…", isActive: false };

/**
 * Returns the parameters of a function to show while the argument at `index` is typed. Repeated parameters are
 * numbered, and only the first ones and those around the caret are included.
 */
export function visibleParameters(params: readonly ParameterHelp[], index: number): readonly ShownParameter[] {
  const show = (help: ParameterHelp, at: number, turn = 0): ShownParameter => {
    const name = help.isRepeated ? `${help.name}${turn + 1}` : help.name;
    return { name: help.isOptional || turn > 0 ? `[${name}]` : name, help, isActive: at === index };
  };
  const first = params.findIndex(({ isRepeated }) => isRepeated);
  if (first < 0) return params.map((help, at) => show(help, at));
  const group = params.slice(first);
  const current = Math.max(0, Math.floor((index - first) / group.length));
  const turns = group.length > 1 ? [current] : [...new Set([0, current, current + 1])];
  return [
    ...params.slice(0, first).map((help, at) => show(help, at)),
    ...turns.flatMap((turn, place) => [
      ...(turn > (turns[place - 1] ?? -1) + 1 ? [MORE] : []),
      ...group.map((help, at) => show(help, first + turn * group.length + at, turn)),
    ]),
    MORE,
  ];
}
