export type MemberListener = (owner: object, member: PropertyKey, value: unknown, previous: unknown) => void;

/** Hears of each change of a decorated member. Nobody listens, unless a developer looks into the running program. */
export let onMemberChange: MemberListener | undefined;

/** Answers what ends it. A later listener takes the place of an earlier one. */
export function watchMembers(listener: MemberListener): () => void {
  onMemberChange = listener;
  return () => {
    if (onMemberChange === listener) onMemberChange = undefined;
  };
}
