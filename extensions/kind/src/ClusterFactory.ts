/*
 * Offers the creation of Kind clusters while a container engine is started. Each call of
 * updateKubernetesFactoryRegistration() compares the running engines with the registration held
 * here, then adds, keeps or withdraws the factory; nothing here listens for engine changes, so the
 * caller has to repeat it. A creation finds the kind program or asks to install it, then hands the
 * form's values to createCluster().
 */
import {
  type CancellationToken,
  type ConnectionParameters,
  context,
  type Disposable,
  env,
  type Logger,
  type Provider,
  provider,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { connectionAuditor } from './connectionAuditor.ts';
import { createCluster } from './createCluster.ts';
import type { KindCli } from './KindCli.ts';

/** Lets the user make clusters while an engine runs that can hold their nodes. */
export class ClusterFactory {
  #registration: Disposable | undefined;

  constructor(
    private readonly kindProvider: Pick<
      Provider,
      'setKubernetesProviderConnectionFactory' | 'updateWarnings'
    >,
    private readonly cli: KindCli,
    private readonly telemetryLogger: TelemetryLogger,
    private readonly ingressManifest: string,
  ) {}

  /** Looks which engines run now. */
  updateKubernetesFactoryRegistration(): void {
    const running = provider
      .getContainerConnections()
      .map(({ connection }) => connection)
      .filter(connection => connection.status() === 'started');
    const [first] = running;
    if (!first) {
      this.dispose();
      const start = env.isLinux ? 'Install and start a container engine' : 'Start your container provider';
      const details = `${start} (e.g. Velkor) to create Kind clusters`;
      this.kindProvider.updateWarnings([{ name: 'Container Engine Required', details }]);
      return;
    }
    // The form begins with it.
    const preferred = running.find(({ type }) => type === 'velkor') ?? first;
    // Set even when the factory is registered already, so that the form follows the engines: with
    // docker listed first and velkor second, both started, it begins with velkor.
    context.setValue('kind.cluster.creation.provider', preferred.type);
    // Registering again would overwrite the field, and the earlier registration could no longer be
    // disposed.
    if (this.#registration) return;
    this.kindProvider.updateWarnings([]);
    this.#registration = this.kindProvider.setKubernetesProviderConnectionFactory(
      {
        creationDisplayName: 'Kind cluster',
        create: (parameters, logger, token) => this.#create(parameters, logger, token),
      },
      {
        // Falls back to docker when the form names no engine, as readClusterSettings() does.
        auditItems: items =>
          connectionAuditor(String(items['kind.cluster.creation.provider'] || 'docker'), items),
      },
    );
  }

  dispose(): void {
    this.#registration?.dispose();
    // Cleared so that the next running engine leads to a new registration.
    this.#registration = undefined;
  }

  async #create(parameters: ConnectionParameters, logger?: Logger, token?: CancellationToken): Promise<void> {
    const kindCli = (await this.cli.find()) ?? (await this.#install());
    const { telemetryLogger, ingressManifest } = this;
    await createCluster(parameters, kindCli, { telemetryLogger, ingressManifest, logger, token });
  }

  async #install(): Promise<string> {
    const question = 'Kind is not installed, do you want to install the latest version?';
    const answer = await window.showInformationMessage(question, 'Cancel', 'Confirm');
    // Closing the question without an answer counts as a refusal too.
    if (answer !== 'Confirm') throw new Error('Unable to create kind cluster. No kind cli detected');
    try {
      // Looks once more, since the program may have been installed while the question was open.
      return (await this.cli.find()) ?? (await this.cli.installLatestKind());
    } catch (error: unknown) {
      throw new Error(`Unable to install kind: ${messageOf(error)}`, { cause: error });
    }
  }
}
