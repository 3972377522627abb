import {
  findSandboxObstacle,
  type KillPlan,
  killPlans,
  planKill,
  Sandbox,
  TestPublisher,
  TestUpdate,
  type VersionBehaviour,
  wasKilled,
} from "@zorvy/updater-programs/testing";
import { sum } from "@zorvy/utils";

/**
 * Installs an update in a sandbox, kills one of its programs at each of its steps, and then opens a document: the
 * document must open in a completely installed version. Does this for a working update and for one that is rolled back.
 * Requires root.
 */
export default async function interruptUpdates(): Promise<void> {
  const obstacle = findSandboxObstacle();
  if (obstacle) throw new Error(`No packages can be installed here: ${obstacle}`);
  const failures = sum(await Promise.all([killDuring("works"), killDuring("crashes")]));
  console.log(failures ? `Documents don't open after ${failures} kills` : "Documents open after each kill");
}

/** Returns the number of kills after which the document doesn't open. */
async function killDuring(behaviour: VersionBehaviour): Promise<number> {
  const [sandbox, publisher] = [await Sandbox.start(), new TestPublisher()];
  await sandbox.forgetPackages();
  await publisher.publish("1.0.0");
  await publisher.publish("1.1.0", behaviour);
  let failures = 0;
  for (const plans of killPlans(["1.0.0", "1.1.0"])) {
    for (const plan of plans) {
      const ending = await survive(plan, await TestUpdate.prepare(sandbox, publisher, "1.0.0", "1.1.0"));
      // The program has ended before this step.
      if (!ending) break;
      const isWhole = /^installed (\S+), opens in \1$/.test(ending);
      if (!isWhole) failures++;
      console.log(`${isWhole ? "" : "FAILED "}${behaviour}, ${plan}: ${ending}`);
    }
  }
  await sandbox.stop();
  return failures;
}

async function survive(plan: KillPlan, update: TestUpdate): Promise<string | undefined> {
  await planKill(update.sandbox, plan);
  await update.run();
  const isKilled = await wasKilled(update.sandbox);
  await planKill(update.sandbox, "");
  if (!isKilled) return;
  const version = await update.openDocument();
  return `${await update.readInstalled()}, opens in ${version}`;
}
