/** Access to the state of a running program, for developer tools. */
export { watchMembers } from "../state/memberChanges.ts";
export { listServices } from "./listServices.ts";
export { type Member, membersOf, readWithoutSideEffects } from "./readMembers.ts";
