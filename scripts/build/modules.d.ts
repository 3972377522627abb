/** The bundled text of a module, created by `scriptText`. */
declare module "*?script" {
  const text: string;
  export default text;
}
