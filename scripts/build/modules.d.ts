/** The text of a module, bundled by `scriptText`. */
declare module "*?script" {
  const text: string;
  export default text;
}

declare module "hunspell-asm/dist/cjs/index.js" {
  export { loadModule } from "hunspell-asm";
}
