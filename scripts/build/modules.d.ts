/** The text of a module, bundled by `scriptText`. */
declare module "*?script" {
  const text: string;
  export default text;
}
