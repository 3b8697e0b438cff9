import { commands, type ExtensionContext, navigation } from '@velkor-desktop/api';
import { activateTool } from '@velkor-desktop/tool-installer/activateTool';
import { KubectlReleases } from './KubectlReleases.ts';
import { parseVersion } from './parseVersion.ts';

const description = `A command line tool for communicating with a Kubernetes cluster's control plane, using the Kubernetes API.

More information: [Command line tool (kubectl)](https://kubernetes.io/docs/reference/kubectl/)`;

export function activate(extensionContext: ExtensionContext): void {
  commands.registerCommand('kubectl.install', () => navigation.navigateToCliTools());

  const releases = new KubectlReleases();
  activateTool(extensionContext, {
    key: 'kubectl',
    name: 'kubectl',
    displayName: 'kubectl',
    description,
    versionArguments: ['version', '--client', 'true', '-o', 'json'],
    parseVersion,
    listReleases: () => releases.list(),
    findProgram: async release => releases.findProgram(release),
  });
}
