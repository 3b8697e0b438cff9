/*
 * Compares the host's certificates with those that earlier runs left in each running machine, by
 * fingerprints kept in the file names, then removes, uploads, rebuilds and restarts as needed.
 * Machines are handled side by side, each with its own progress and cancellation. A machine stays
 * marked as outdated from the first difference until its engine has restarted, so an interrupted
 * run is finished by a later one on the same object.
 */
import { createHash } from 'node:crypto';
import { ProgressLocation, type ProviderConnectionStatus, window } from '@velkor-desktop/api';
import { execVelkor } from '../engine/execVelkor.ts';
import type { MachineInfo } from '../machines/MachineInfo.ts';
import { readTrustedCertificates } from './readTrustedCertificates.ts';

/** Where a machine looks for authorities that it is to trust. */
const ANCHORS_PATH = '/etc/pki/ca-trust/source/anchors';

/** Begins a step, unless the user has cancelled the work. */
type BeginStep = (message: string, percentage: number) => void;
/** Runs a command in the machine and answers what it prints. */
type RunMachineCommand = (command: string) => Promise<string>;

/** Brings the authorities that this system trusts into the running machines. */
export class VelkorCertificateSync {
  /** The machines whose certificates have changed, but not yet what their engine trusts. */
  readonly #outdated = new Set<string>();

  constructor(
    private readonly machineStatuses: ReadonlyMap<string, ProviderConnectionStatus>,
    private readonly machineInfos: ReadonlyMap<string, Pick<MachineInfo, 'vmType'>>,
    private readonly getSystemCertificates = readTrustedCertificates,
  ) {}

  async synchronizeAll(): Promise<void> {
    const machineNames = this.#getRunningMachineNames();
    if (machineNames.length === 0) {
      await window.showWarningMessage('No running Velkor machines found.');
      return;
    }
    // A failure in one machine is caught in #synchronize, so the others carry on.
    await Promise.all(machineNames.map(name => this.#synchronize(name)));
  }

  /** An engine without a machine uses the system's own certificates. */
  #getRunningMachineNames(): string[] {
    return [...this.machineStatuses.keys()].filter(
      name => this.machineStatuses.get(name) === 'started' && this.machineInfos.get(name)?.vmType,
    );
  }

  async #synchronize(machineName: string): Promise<void> {
    const options = {
      location: ProgressLocation.TASK_WIDGET,
      title: `Synchronizing certificates to ${machineName}`,
      cancellable: true,
    };
    await window.withProgress(options, async (progress, token) => {
      const report = (message: string, increment?: number): void => {
        progress.report({ message: `[${machineName}] ${message}`, increment });
      };
      // Every step passes through here, so a cancelled run stops at the next step at the latest.
      const begin: BeginStep = (message, percentage) => {
        if (token.isCancellationRequested) throw new Error('Cancelled');
        report(message, percentage);
      };
      const run: RunMachineCommand = async command => {
        const vmType = this.machineInfos.get(machineName)?.vmType;
        return (await execVelkor(['machine', 'ssh', machineName, command], vmType, { token })).stdout;
      };
      try {
        await this.#update(machineName, begin, run);
      } catch (error: unknown) {
        // After cancelling, whatever was thrown is taken for its consequence and not reported.
        if (!token.isCancellationRequested) {
          console.error(`Certificate sync failed for machine ${machineName}:`, error);
          report('Synchronization failed — check logs for details');
        }
      }
      // Reached after success, failure and cancelling alike, as the catch lets the error go no
      // further.
      progress.report({ increment: -1 });
    });
  }

  async #update(machineName: string, begin: BeginStep, run: RunMachineCommand): Promise<void> {
    const certificates = await this.getSystemCertificates();
    const trusted = new Map(certificates.map(pem => [getCertificateFingerprint(pem), pem]));
    // An empty list changes nothing in the machine. Otherwise every certificate brought earlier
    // would count as stale and be removed.
    if (trusted.size === 0) return begin('No certificates found on the host to synchronize', -1);

    begin('Preparing VM certificate store', 5);
    await run(`sudo mkdir -p ${ANCHORS_PATH}`);
    begin('Comparing host and VM certificates', 10);
    // Without a match ls fails. The rest of the command turns that into empty output, and so into
    // an empty set.
    const known = parseFingerprints(await run(`ls -1 ${toPath('*')} 2>/dev/null || true`));
    const stale = [...known].filter(fingerprint => !trusted.has(fingerprint));
    const added = [...trusted].filter(([fingerprint]) => !known.has(fingerprint));
    const unchanged = trusted.size - added.length;
    // Marked before the first change. If a later step fails, the next run may find no difference,
    // and only this mark makes it rebuild and restart.
    if (stale.length > 0 || added.length > 0) this.#outdated.add(machineName);
    if (!this.#outdated.has(machineName)) {
      return begin(`Already up to date (${unchanged} certificates)`, 100);
    }

    if (stale.length > 0) {
      begin(`Removing ${stale.length} certificate(s) no longer on the host`, 15);
      await run(`sudo rm -f ${stale.map(toPath).join(' ')}`);
    }
    for (const [index, [fingerprint, pem]] of added.entries()) {
      const count = index + 1;
      // Uploads fill the range from 20 to 85: three of them report 41, 63 and 85.
      const percentage = 20 + Math.floor((count / added.length) * 65);
      begin(`Uploading certificate ${count} of ${added.length}`, percentage);
      // Base64 has no quotes, and none of its line breaks appear here, so the text can stand
      // between single quotes in the command.
      const text = Buffer.from(pem).toString('base64');
      await run(`echo '${text}' | base64 -d | sudo tee ${toPath(fingerprint)} > /dev/null`);
    }
    begin('Rebuilding VM trust store', 90);
    await run('sudo update-ca-trust');
    begin('Restarting Velkor to apply changes', 95);
    await run('sudo systemctl restart velkor.socket velkor.service');
    // Cleared only when both the rebuild and the restart have succeeded.
    this.#outdated.delete(machineName);

    const summary = buildSyncSummary({ added: added.length, removed: stale.length, unchanged });
    begin(`Done — certificates: ${summary}`, 100);
  }
}

/**
 * The pattern in parseFingerprints must match this name, or files would be neither recognized nor
 * removed later. With * in place of a fingerprint it serves as a glob for the shell.
 */
function toPath(fingerprint: string): string {
  return `${ANCHORS_PATH}/velkor-desktop-${fingerprint}.crt`;
}

/** Of the certificates that earlier runs have brought, by the names of their files. */
function parseFingerprints(files: string): Set<string> {
  return new Set(
    files.split('\n').flatMap(file => /velkor-desktop-([0-9a-f]+)\.crt$/.exec(file.trim())?.[1] ?? []),
  );
}

function buildSyncSummary(counts: Record<string, number>): string {
  // Zero counts are left out: 2 added, 1 removed and 0 unchanged become "2 added, 1 removed".
  const met = Object.entries(counts).filter(([, count]) => count > 0);
  return met.map(([what, count]) => `${count} ${what}`).join(', ');
}

/**
 * The first 16 hex digits of the hash over the text, not over the certificate itself: the same
 * certificate written in another way would get another fingerprint and be uploaded again.
 */
function getCertificateFingerprint(pem: string): string {
  return createHash('sha256').update(pem).digest('hex').slice(0, 16);
}
