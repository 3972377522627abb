import type { Snapshot } from "../../common/SnapshotOptions.ts";

/**
 * Returns the displayed text of a legacy check box or drop-down list, or `undefined` for an empty list and all other
 * fields. These two have no result: their state is in their start marker.
 */
export function readFormField(unsupported: Snapshot | undefined): string | undefined {
  const data: Snapshot | undefined = unsupported?.__runs?.[0]?.children?.[0]?.ffData;
  const state = data?.children?.find(({ __tag }: Snapshot) => __tag === "checkBox" || __tag === "ddList");
  if (!state) return undefined;
  if (state.__tag === "ddList") return state.children?.[(state.result ?? state.default)?.val ?? 0]?.val || undefined;
  const checked = state.checked ?? state.default;
  return checked && checked.val !== false ? "☒" : "☐";
}
