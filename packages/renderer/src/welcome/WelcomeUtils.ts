import type { OnboardingInfo } from '@velkor-desktop/core-api/onboarding';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { TelemetrySettings } from '@velkor-desktop/core-api/telemetry';
import { WelcomeSettings } from '@velkor-desktop/core-api/welcome';

const VERSION = `${WelcomeSettings.SectionName}.${WelcomeSettings.Version}`;
const TELEMETRY_ENABLED = `${TelemetrySettings.SectionName}.${TelemetrySettings.Enabled}`;
const TELEMETRY_CHECK = `${TelemetrySettings.SectionName}.${TelemetrySettings.Check}`;

/** A workflow as the welcome page offers it. */
export interface OfferedOnboarding extends OnboardingInfo {
  selected: boolean;
  /** The extension brings an engine. */
  containerEngine: boolean;
}

/** Knows whether the user has been welcomed, and what was agreed to. */
export class WelcomeUtils {
  getVersion(): Promise<unknown> {
    return window.getConfigurationValue(VERSION);
  }

  async updateVersion(version: string): Promise<void> {
    await window.updateConfigurationValue(VERSION, version, 'DEFAULT');
  }

  async havePromptedForTelemetry(): Promise<boolean> {
    return (await window.getConfigurationValue(TELEMETRY_CHECK)) === true;
  }

  /** What holds before the user is asked, and whether the administrator has locked it. */
  async getTelemetry(): Promise<{ isEnabled: boolean; isLocked: boolean }> {
    const [value, settings] = await Promise.all([
      window.getConfigurationValue(TELEMETRY_ENABLED),
      window.getConfigurationProperties(),
    ]);
    return { isEnabled: value !== false, isLocked: settings[TELEMETRY_ENABLED]?.locked === true };
  }

  async setTelemetry(isEnabled: boolean): Promise<void> {
    console.log(`Telemetry enablement: ${isEnabled}`);
    await window.updateConfigurationValue(TELEMETRY_ENABLED, isEnabled, 'DEFAULT');
    if (isEnabled) await window.telemetryConfigure();
    await window.updateConfigurationValue(TELEMETRY_CHECK, true, 'DEFAULT');
  }

  /** Those of extensions that bring an engine come first. */
  getSortedOnboardingExtensions(
    onboardings: OnboardingInfo[],
    providers: ProviderInfo[],
  ): OfferedOnboarding[] {
    const engineExtensions = new Set(
      providers
        .filter(({ containerConnections }) => containerConnections.length > 0)
        .map(({ extensionId }) => extensionId),
    );
    return onboardings
      .map(onboarding => ({
        ...onboarding,
        selected: true,
        containerEngine: engineExtensions.has(onboarding.extension),
      }))
      .sort((a, b) => Number(b.containerEngine) - Number(a.containerEngine));
  }

  /** A start is the first one only once, however the user leaves the welcome page. */
  async enforceFirstRun(): Promise<{ version: string; firstRun: boolean }> {
    const [version, welcomed] = await Promise.all([window.getVelkorDesktopVersion(), this.getVersion()]);
    if (welcomed) return { version, firstRun: false };
    await Promise.all([
      this.updateVersion('initial'),
      window.updateConfigurationValue('releaseNotesBanner.show', version),
    ]);
    return { version, firstRun: true };
  }
}
