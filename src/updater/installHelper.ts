/**
 * The entry point of the install helper, the only program of the updater that runs as root. It gets its commands from
 * the coordinator, which runs as the user, so it verifies everything that it receives.
 */
import { product } from "@zorvy/constants";
import { detectSystemTarget, type UpdaterBuildValues, updaterConfigOf } from "@zorvy/updater";
import { unwrap } from "@zorvy/utils";
import * as v from "valibot";
import { ByteStream } from "./helper/ByteStream.ts";
import { HelperFailure } from "./helper/HelperFailure.ts";
import { reportsOtherInstaller } from "./helper/packageTools.ts";
import { VerifiedPackages } from "./helper/VerifiedPackages.ts";
import { type HelperAnswer, helperCommandSchema } from "./helperProtocol.ts";

/** Defined by the build. */
declare const BUILD_VALUES: UpdaterBuildValues;

const MAX_COMMAND_BYTES = 4096;

void serve().catch((error) => {
  const isFailure = error instanceof HelperFailure;
  tell({
    isDone: false,
    code: isFailure ? error.code : "HELPER_FAILURE",
    diskSpace: isFailure ? error.diskSpace : null,
  });
  process.stderr.write(`${error.stack}\n`);
  // Further input isn't read.
  process.exit(1);
});

/** Every failure ends the helper, except one of the system's installer. */
async function serve(): Promise<void> {
  // If the coordinator was killed, it receives no answers, but its command is still completed.
  process.stdout.on("error", () => {});
  const updater = updaterConfigOf(BUILD_VALUES, product.installerName, "0.0.1");
  if (!updater) throw new HelperFailure("HELPER_UNAVAILABLE");
  const system = unwrap(await detectSystemTarget(updater.identity.product), (error) => error);
  const packages = await VerifiedPackages.open(updater, system);
  const stream = new ByteStream(process.stdin);
  tell({ isDone: true });
  for (let line = await stream.readLine(MAX_COMMAND_BYTES); line; line = await stream.readLine(MAX_COMMAND_BYTES)) {
    tell(await obey(line, packages, stream));
  }
  process.exit();
}

async function obey(line: string, packages: VerifiedPackages, stream: ByteStream): Promise<HelperAnswer> {
  const command = v.parse(helperCommandSchema, JSON.parse(line));
  switch (command.command) {
    case "resume":
      return (await packages.isReadyFor(command.operationId)) ? { isDone: true } : refuse("INVALID_STATE");
    case "prepare":
      await packages.receive(command, stream);
      return { isDone: true };
    case "install": {
      const { isDone, output } = await packages.install(command.release);
      if (isDone) return { isDone, output };
      return { ...refuse(reportsOtherInstaller(output) ? "INSTALLER_START_FAILED" : "INSTALLER_FAILED"), output };
    }
    case "finish":
      await packages.clear();
      return { isDone: true };
  }
}

function refuse(code: "INVALID_STATE" | "INSTALLER_START_FAILED" | "INSTALLER_FAILED"): HelperAnswer {
  return { isDone: false, code, diskSpace: null };
}

function tell(answer: HelperAnswer): void {
  process.stdout.write(`${JSON.stringify(answer)}\n`);
}
