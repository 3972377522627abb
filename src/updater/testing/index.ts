export { type KillPlan, killPlans, planKill, wasKilled } from "./KillPlan.ts";
export { findSandboxObstacle, Sandbox } from "./Sandbox.ts";
export { TestPublisher, type VersionBehaviour } from "./TestPublisher.ts";
export { TestUpdate } from "./TestUpdate.ts";
