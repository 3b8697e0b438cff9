import { devNull } from 'node:os';
import type { ExtensionContext } from '@velkor-desktop/api';
import { activateTool } from '@velkor-desktop/tool-installer/activateTool';
import { KubectlGitHubReleases } from './KubectlGitHubReleases.ts';
import { parseVersion } from './parseVersion.ts';

const description = `A command line tool for communicating with a Kubernetes cluster's control plane, using the Kubernetes API.

More information: [Command line tool (kubectl)](https://kubernetes.io/docs/reference/kubectl/)`;

export function activate(extensionContext: ExtensionContext): void {
  const releases = new KubectlGitHubReleases();
  activateTool(extensionContext, {
    key: 'kubectl',
    name: 'kubectl',
    displayName: 'kubectl',
    description,
    // The kubectl of some clouds asks the current cluster for its version first, and has the user log in for that.
    versionArguments: ['version', '--client', 'true', '-o', 'json', '--kubeconfig', devNull],
    parseVersion,
    getLatestReleases: () => releases.grabLatestsReleasesMetadata(),
    findProgram: async release => releases.findProgram(release),
  });
}
