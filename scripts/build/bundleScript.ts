import { type BuildOptions, build } from "esbuild";

/** Makes one script of a module with all its imports. `files` are those that it is made of. */
export async function bundleScript(entry: string, options?: BuildOptions): Promise<{ text: string; files: string[] }> {
  const { outputFiles, metafile } = await build({
    ...options,
    entryPoints: [entry],
    bundle: true,
    write: false,
    metafile: true,
    minify: true,
    format: "iife",
    target: "chrome120",
    define: { "process.env.NODE_ENV": '"production"' },
  });
  return { text: outputFiles[0]!.text.trim(), files: Object.keys(metafile.inputs) };
}
