import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, mkdtempSync, rmSync, watch, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";

type Failure = "refused" | "crashed" | "hung";

/** Time limit of LibreOffice for one file, including its own start. */
const TIME_LIMIT = 60_000;
const BATCH = 50;

/**
 * Prevents LibreOffice from treating every start without a window as the first one of its version, and from testing its
 * graphics for several seconds.
 */
const settings = `<oor:items xmlns:oor="http://openoffice.org/2001/registry"><item oor:path="/org.openoffice.Setup/Product">
<prop oor:name="ooSetupLastVersion" oor:op="fuse"><value>99.9</value></prop></item></oor:items>`;

/** Returns the files that LibreOffice can't open, with the kind of failure when each is opened alone. */
export async function findUnopenableFiles(from: string, names: readonly string[]): Promise<Map<string, Failure>> {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-opened-"));
  mkdirSync(join(folder, "profile/user"), { recursive: true });
  writeFileSync(join(folder, "profile/user/registrymodifications.xcu"), settings);
  const isOpened = (name: string) => existsSync(join(folder, name.replace(/\.\w+$/, `.${textFormatOf(name)}`)));
  const failures = new Map<string, Failure>();
  // Files are opened in batches, because starting LibreOffice takes longer than opening most files. After a crash, the
  // next batch begins after the file that may have caused it.
  for (let waiting = names; waiting.length; ) {
    const batch = waiting.slice(0, BATCH);
    await convert(from, batch, folder);
    const tried = batch.slice(0, batch.findLastIndex(isOpened) + 2);
    for (const name of tried.filter((name) => !isOpened(name))) {
      const failure = await convert(from, [name], folder);
      if (!isOpened(name)) failures.set(name, failure);
    }
    waiting = waiting.slice(tried.length);
  }
  rmSync(folder, { recursive: true });
  return failures;
}

/** Converts documents to text in a folder. Returns why some of them may be missing. */
async function convert(from: string, names: readonly string[], folder: string): Promise<Failure> {
  const profile = `-env:UserInstallation=${pathToFileURL(join(folder, "profile"))}`;
  const options = [profile, "--headless", "--norestore", "--convert-to", textFormatOf(names[0]!), "--outdir", folder];
  // `soffice` starts a separate process for the work, so both must be in a process group that can be ended.
  const office = spawn("soffice", [...options, ...names.map((name) => join(from, name))], {
    stdio: "ignore",
    detached: true,
  });
  const limit = setTimeout(() => process.kill(-office.pid!, "SIGKILL"), TIME_LIMIT);
  const progress = watch(folder, (_, file) => /\.(txt|csv)$/.test(file ?? "") && limit.refresh());
  try {
    const [code, signal] = await once(office, "exit");
    return signal === "SIGKILL" ? "hung" : code === 0 ? "refused" : "crashed";
  } finally {
    clearTimeout(limit);
    progress.close();
  }
}

function textFormatOf(name: string): string {
  return /\.xlsx$/i.test(name) ? "csv" : "txt";
}
