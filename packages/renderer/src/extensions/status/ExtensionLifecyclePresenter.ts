/*
 * Maps the raw state of an extension to a dot, a label and classes for display. A known state goes
 * first to a lifecycle state and from there to its presentation; `downloadable` and unknown states
 * are handled apart, so a caller gets something to show for whatever string comes in.
 */
import { capitalizeFirst } from '../../text/capitalizeFirst.ts';

type LifecycleState = 'installed' | 'disabled' | 'enabling' | 'disabling' | 'failed';

interface Presentation {
  /** A status that `StatusDot` knows. */
  dot: string;
  label: string;
  labelClass: string;
}

/** Says in the words of the extension screens what an extension is doing. */
export class ExtensionLifecyclePresenter {
  readonly #extensionStates = new Map<string, LifecycleState>([
    ['started', 'installed'],
    ['starting', 'enabling'],
    ['stopped', 'disabled'],
    ['stopping', 'disabling'],
    ['failed', 'failed'],
  ]);
  /**
   * Tailwind finds class names by scanning the source text, so they stand here whole instead of
   * being put together from the status.
   */
  readonly #presentations: Record<LifecycleState, Presentation> = {
    installed: { dot: 'running', label: 'Installed', labelClass: 'text-xs text-(--kx-status-running)' },
    disabled: { dot: 'stopped', label: 'Disabled', labelClass: 'text-xs text-(--kx-status-stopped)' },
    enabling: { dot: 'waiting', label: 'Enabling', labelClass: 'text-xs text-(--kx-status-waiting)' },
    disabling: { dot: 'waiting', label: 'Disabling', labelClass: 'text-xs text-(--kx-status-waiting)' },
    failed: { dot: 'terminated', label: 'Failed', labelClass: 'text-xs text-(--kx-status-terminated)' },
  };
  /** Of an extension that isn't there yet. */
  readonly #downloadablePresentation: Presentation = {
    dot: 'downloadable',
    label: 'DOWNLOADABLE',
    labelClass: 'text-[9px] font-bold text-(--kx-status-ready)',
  };

  /**
   * Undefined for a state outside the table, `downloadable` included.
   */
  toLifecycleState(extensionState: string): LifecycleState | undefined {
    return this.#extensionStates.get(extensionState);
  }

  getPresentation(extensionState: string): Presentation {
    const state = this.toLifecycleState(extensionState);
    if (state) return this.#presentations[state];
    if (extensionState === 'downloadable') return this.#downloadablePresentation;
    // An unknown state is shown under its own name, with the dot `unknown`, rather than hidden.
    const labelClass = 'text-[9px] font-bold text-(--kx-status-unknown)';
    return { dot: 'unknown', label: capitalizeFirst(extensionState), labelClass };
  }
}
