/**
 * Registers three command-line tools in different states of installation. The first starts without
 * a version, and its installer and its update share one variable: selectVersion fills it,
 * doInstall or doUpdate reads it afterwards. The second offers a fixed update that withdraws
 * itself once done, and the third is only declared.
 */
const { cli, window } = require('@velkor-desktop/api');

const versions = ['2.0.0', '1.1.0', '1.0.0'];

/** One tool to install, one with a known update, and one that the user has from elsewhere. */
exports.registerCliTools = binFolder => {
  const acmectl = cli.createCliTool({
    name: 'acmectl',
    displayName: 'Acme Control',
    markdownDescription: 'Controls **Acme** from the command line. [More](https://acme.example/acmectl)',
    images: { icon: './icon.svg' },
  });
  // Undefined until a version has been selected, so install relies on a selectVersion having run
  // before it.
  let selected;
  const select = async () => {
    const version = await window.showQuickPick(versions, { placeHolder: 'Select the version of acmectl' });
    if (!version) throw new Error('No version selected');
    selected = version;
    return version;
  };
  const install = async logger => {
    logger.log(`Downloading acmectl ${selected}\n`);
    // Comes after the first log line but before updateVersion, so choosing 1.1.0 fails without a
    // new version being reported.
    if (selected === '1.1.0') throw new Error('acmectl 1.1.0 was withdrawn');
    const installationSource = 'extension';
    acmectl.updateVersion({ version: selected, path: `${binFolder}/acmectl`, installationSource });
  };
  acmectl.registerInstaller({
    selectVersion: async latest => {
      if (!latest) return select();
      // Takes the first entry, so the list has to start with the newest version, here 2.0.0.
      [selected] = versions;
      return selected;
    },
    doInstall: install,
    doUninstall: async logger => logger.log('Deleting acmectl\n'),
  });
  acmectl.registerUpdate({ selectVersion: select, doUpdate: install });

  const acmelint = cli.createCliTool({
    name: 'acmelint',
    displayName: 'Acme Lint',
    markdownDescription: 'Checks what is meant for Acme.',
    version: '1.0.0',
    path: `${binFolder}/acmelint`,
    installationSource: 'extension',
  });
  const update = acmelint.registerUpdate({
    version: '1.2.0',
    doUpdate: async logger => {
      logger.log('Downloading acmelint 1.2.0\n');
      acmelint.updateVersion({ version: '1.2.0', installationSource: 'extension' });
      update.dispose();
    },
  });

  const acmefmt = cli.createCliTool({
    name: 'acmefmt',
    displayName: 'Acme Format',
    markdownDescription: 'Formats what is meant for Acme.',
    version: '0.9.0',
    path: '/usr/local/bin/acmefmt',
    installationSource: 'external',
  });
  return [acmectl, acmelint, acmefmt];
};
