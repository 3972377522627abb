// Ends the process with a message if Node.js is too old. Import this first, because later imports may use newer
// features.
const wanted = [20, 19];
const [major, minor] = process.versions.node.split(".").map(Number);
if (major < wanted[0] || (major === wanted[0] && minor < wanted[1])) {
  console.error(`Node.js ${wanted.join(".")} or newer is needed, and this is ${process.versions.node}.`);
  process.exit(1);
}
