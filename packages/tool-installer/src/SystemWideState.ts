import { configuration, context, type Disposable } from '@velkor-desktop/api';
import type { ToolDescription } from './ToolDescription.ts';
import type { ToolFinder } from './ToolFinder.ts';

/** Keeps a hidden setting and a context value true to whether terminals find the tool. Switching the setting on installs it. */
export class SystemWideState {
  readonly #name: string;

  constructor(
    private readonly tool: Pick<ToolDescription, 'key' | 'noteMore'>,
    private readonly finder: Pick<ToolFinder, 'askSystem'>,
  ) {
    this.#name = tool.key.charAt(0).toUpperCase() + tool.key.slice(1);
  }

  /** Notes what was found last, by an earlier start of the application. */
  restore(): void {
    this.#note(configuration.getConfiguration(this.tool.key).get(this.#setting, false));
  }

  /** Answers what the installed program says of itself; nothing when there is none. */
  async refresh(): Promise<string | undefined> {
    const [answer] = await Promise.all([this.finder.askSystem(), this.tool.noteMore?.()]);
    const isInstalled = answer !== undefined;
    await configuration.getConfiguration(this.tool.key).update(this.#setting, isInstalled);
    this.#note(isInstalled);
    return answer;
  }

  /** Calls back when the user switches the setting on while the tool isn't installed. */
  handleConfigurationChanges(install: () => Promise<unknown>): Disposable {
    return configuration.onDidChangeConfiguration(async ({ affectsConfiguration }) => {
      const { key } = this.tool;
      if (!affectsConfiguration(`${key}.${this.#setting}`)) return;
      const isWanted = configuration.getConfiguration(key).get(this.#setting, false);
      try {
        if (isWanted && (await this.finder.askSystem()) === undefined) await install();
      } catch (error: unknown) {
        // The user has been told.
        console.error(`${key} was not installed system-wide`, error);
      }
    });
  }

  #note(isInstalled: boolean): void {
    context.setValue(`${this.tool.key}.is${this.#name}InstalledSystemWide`, isInstalled);
  }

  get #setting(): string {
    return `binary.install${this.#name}SystemWide`;
  }
}
