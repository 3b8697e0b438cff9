// Runs on any Node.js, however old: `npm start` and `npm test` load it before all else.
const [major, minor] = process.versions.node.split('.').map(Number);
// For others, npm leaves out the native parts of packages.
const isSupported = major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
if (!isSupported) {
  console.error(
    `Velkor Desktop needs Node.js 20.19, 22.12 or newer to be built, and this is ${process.version}. ` +
      'https://nodejs.org/en/download has a newer one for every system.',
  );
  process.exit(1);
}
