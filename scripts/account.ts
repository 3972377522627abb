/** Starts the application in a cloud-connected edition, with a local account service: npm run account [file] */
import { spawn } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { TestAccountService, trustTestServers } from "@zorvy/desktop-shell/testing";
import trustInNode from "./build/testCertificate.ts";

/** Always the same port, because the application stores its session for this address. */
const PORT = 44_300;

await trustInNode();
// If another instance uses the port, this one gets a random port and needs a new sign-in.
const service = await TestAccountService.start(PORT).catch(() => TestAccountService.start());
trustTestServers();
const folder = join(process.cwd(), "node_modules/.cache/account");
mkdirSync(folder, { recursive: true });
const values = join(folder, "buildValues.json");
writeFileSync(values, JSON.stringify({ deployment: "saas", edition: "testing", auth: { testing: service.address } }));
console.log(`Sign in as ${service.account.default_email} with the password "${service.password}".`);

const env = { ...process.env, ZORVY_BUILD_VALUES: values, XDG_CONFIG_HOME: folder };
const application = spawn(process.execPath, ["scripts/start.mjs", ...process.argv.slice(2)], { env, stdio: "inherit" });
application.on("exit", (code) => process.exit(code ?? 1));
for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => application.kill(signal));
