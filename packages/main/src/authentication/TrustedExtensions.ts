/*
 * Keeps the user's permissions in the configuration registry, as a record from a provider and
 * account key to a list of extensions. Each read fetches the stored value and checks its shape
 * again, so nothing is cached here. A write takes that same reading, swaps one extension's entry
 * and stores the whole record.
 */
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { inject, injectable } from 'inversify';
import { z } from 'zod';

const SECTION = 'authentication';
const LIST = 'trustedExtensions';

/**
 * An entry without `allowed` is valid and reads as not asked yet.
 */
const Allowances = z.record(
  z.string(),
  z.array(z.object({ id: z.string(), name: z.string(), allowed: z.boolean().optional() })),
);

/** Remembers which extensions the user lets have which accounts. */
@injectable()
export class TrustedExtensions {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: SECTION,
        title: 'Authentication',
        type: 'object',
        properties: {
          [`${SECTION}.${LIST}`]: {
            description: 'Trusted extensions for authentication providers',
            type: 'object',
            default: {},
            hidden: true,
          },
        },
      },
    ]);
  }

  /** By account. */
  get extensionAllowances(): z.infer<typeof Allowances> {
    const stored = this.configurationRegistry.getConfiguration(SECTION).get(LIST) ?? {};
    const { data, error } = Allowances.safeParse(stored);
    if (error) {
      console.error(`configuration registry has invalid ${LIST}`, z.prettifyError(error));
    }
    // One malformed entry invalidates the whole record, which then reads as empty: all accounts
    // count as not asked.
    return data ?? {};
  }

  /** Nothing when the user hasn't been asked. */
  isAccessAllowed(providerId: string, accountId: string, extensionId: string): boolean | undefined {
    const extensions = this.extensionAllowances[getAllowanceKey(providerId, accountId)];
    return extensions?.find(({ id }) => id === extensionId)?.allowed;
  }

  updateAllowedExtension(
    providerId: string,
    accountId: string,
    extension: { id: string; label: string },
  ): void {
    const allowances = this.extensionAllowances;
    const key = getAllowanceKey(providerId, accountId);
    // Removing the old entry first keeps one per extension, so the lookup by id in isAccessAllowed
    // can't meet an outdated one.
    const others = (allowances[key] ?? []).filter(({ id }) => id !== extension.id);
    const allowed = { id: extension.id, name: extension.label, allowed: true };
    // Not awaited: the caller goes on at once, and a failed save shows up just in the log.
    this.configurationRegistry
      .getConfiguration(SECTION)
      .update(LIST, { ...allowances, [key]: [...others, allowed] })
      .catch((error: unknown) => console.error('Failed to persist trusted extensions to settings', error));
  }
}

function getAllowanceKey(providerId: string, accountId: string): string {
  return `${providerId}:${accountId}`;
}
