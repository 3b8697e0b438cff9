/*
 * Holds the installations and updates that extensions register, by the internal id of their
 * provider, and runs them on request. Registering either one sends `provider-change`; for an
 * update, the `providers.allowUpdate` setting is asked first. Running one looks up the provider,
 * then the registration, tracks the operation and hands it a fresh logger. Preflight checks read
 * the same two stores but start nothing, so a caller that wants them has to run them before
 * installing or updating.
 */
import type { InstallCheck, ProviderInstallation, ProviderUpdate } from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { PreflightCheckReporter } from '@velkor-desktop/core-api/preflight-check';
import { requireDefined } from '../errors/requireDefined.ts';
import type { UsageTracker } from '../host/UsageTracker.ts';
import { BufferedLogger } from './BufferedLogger.ts';
import type { ProviderLookup } from './ProviderLookup.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { Registrations } from './Registrations.ts';

const ALLOW_UPDATE = 'providers.allowUpdate';
/**
 * Serves both as the default in the registered setting and as the fallback when reading it, so the
 * two agree.
 */
const EVERYONE = ['*'];

/** Installs and updates the engines behind providers. */
export class ProviderInstallations {
  readonly #installations = new Registrations<ProviderInstallation>();
  readonly #updates = new Registrations<ProviderUpdate>();

  constructor(
    private readonly providers: ProviderLookup,
    private readonly apiSender: ApiSender,
    private readonly telemetry: UsageTracker,
    private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  /** Lets an administrator say which extensions may update engines. */
  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.providers',
        title: 'Providers',
        type: 'object',
        properties: {
          [ALLOW_UPDATE]: {
            description:
              'List of extension IDs permitted to register provider engine updates. Use ["*"] to allow all extensions (default). Use [] to block all updates.',
            type: 'array',
            default: EVERYONE,
            hidden: true,
          },
        },
      },
    ]);
  }

  registerInstallation({ internalId }: RegisteredProvider, installation: ProviderInstallation): Disposable {
    return this.#register(this.#installations, internalId, installation);
  }

  registerUpdate({ extensionId, internalId }: RegisteredProvider, update: ProviderUpdate): Disposable {
    // The setting is read at each registration, so a change affects later registrations and leaves
    // the updates already held untouched. With `['me.other']`, an update of `me.docker` is turned
    // down; with `[]`, neither test can succeed and everybody is.
    const allowed = this.configurationRegistry.getConfiguration().get(ALLOW_UPDATE, EVERYONE);
    if (allowed.includes('*') || allowed.includes(extensionId)) {
      return this.#register(this.#updates, internalId, update);
    }
    console.log(
      `Provider update registration blocked for extension '${extensionId}' by ${ALLOW_UPDATE} configuration`,
    );
    // The extension gets something it can dispose of as usual and is not told by an error that its
    // update was left out.
    return Disposable.noop;
  }

  #register<T>(registrations: Registrations<T>, internalId: string, registered: T): Disposable {
    // One function serves twice: it is handed to the registrations together with the entry, and
    // called here once the entry is in place, so that whoever reacts to the message already finds
    // it.
    const announce = (): void => this.apiSender.send('provider-change', {});
    const disposable = registrations.add(internalId, registered, announce);
    announce();
    return disposable;
  }

  hasInstallation(internalId: string): boolean {
    return this.#installations.get(internalId) !== undefined;
  }

  getUpdate(internalId: string): ProviderUpdate | undefined {
    return this.#updates.get(internalId);
  }

  async installProvider(internalId: string): Promise<void> {
    const { name } = this.providers.getMatchingProvider(internalId);
    // Both lookups come before the tracking, so an unknown provider or a missing installation
    // fails without being counted. An installation that fails later has been counted.
    const installation = requireInstallation(this.#installations.get(internalId), internalId);
    this.telemetry.track('installProvider', { name });
    await installation.install(new BufferedLogger());
  }

  async updateProvider(internalId: string): Promise<void> {
    const { name } = this.providers.getMatchingProvider(internalId);
    const update = requireDefined(
      this.#updates.get(internalId),
      `No matching update for provider ${internalId}`,
    );
    this.telemetry.track('updateProvider', { name });
    await update.update(new BufferedLogger());
  }

  /** Answers whether the machine is ready for the installation, or for the update. */
  async runPreflightChecks(
    internalId: string,
    reporter: PreflightCheckReporter,
    forUpdate: boolean,
  ): Promise<boolean> {
    const registrations = forUpdate ? this.#updates : this.#installations;
    const source = requireInstallation(registrations.get(internalId), internalId);
    // Checks run one after another and stop at the first that does not pass; those behind it are
    // neither started nor reported. A source without `preflightChecks` counts as ready.
    for (const check of source.preflightChecks?.() ?? []) {
      if (!(await passes(check, reporter))) return false;
    }
    return true;
  }
}

function requireInstallation<T>(installation: T, internalId: string): NonNullable<T> {
  return requireDefined(installation, `No matching installation for provider ${internalId}`);
}

/**
 * Turns a check that throws into a failed one, so the caller gets `false` instead of a rejection.
 * The reporter's functions are taken out of their object and called without it, so they must not
 * rely on `this`.
 */
async function passes(
  check: InstallCheck,
  { startCheck, endCheck }: PreflightCheckReporter,
): Promise<boolean> {
  const name = check.title;
  startCheck({ name });
  try {
    const { successful, severity, description, docLinksDescription, docLinks } = await check.execute();
    endCheck({ name, successful, severity, description, docLinksDescription, docLinks });
    // A warning does not stand in the way: `successful: false` with severity `warning` passes,
    // while the same result with another severity or none ends the run.
    return successful || severity === 'warning';
  } catch (error: unknown) {
    console.error(`The check "${name}" has failed`, error);
    endCheck({ name, successful: false, description: describe(error) });
    return false;
  }
}

/**
 * An `Error` gives its message and another object its string form. A thrown primitive, such as the
 * string `no disk`, becomes `unknown error`.
 */
function describe(error: unknown): string {
  if (error instanceof Error) return error.message;
  return typeof error === 'object' && error !== null ? String(error) : 'unknown error';
}
