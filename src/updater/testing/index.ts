export { type KillPlan, killPlans, planKill, wasKilled } from "./KillPlan.ts";
export { findSandboxObstacle, Sandbox } from "./Sandbox.ts";
export { type Behaviour, TestPublisher } from "./TestPublisher.ts";
export { TestUpdate } from "./TestUpdate.ts";
