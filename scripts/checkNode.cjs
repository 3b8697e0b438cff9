// Runs on any Node.js, however old: the npm scripts load it before all else.

/** For other versions, npm leaves out the native parts of packages. */
exports.isSupported = version => {
  const [major, minor] = version.replace('v', '').split('.').map(Number);
  return major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
};

if (!exports.isSupported(process.version)) {
  console.error(
    `Velkor Desktop needs Node.js 20.19, 22.12 or newer to be built, and this is ${process.version}. ` +
      'https://nodejs.org/en/download has a newer one for every system.',
  );
  process.exit(1);
}
