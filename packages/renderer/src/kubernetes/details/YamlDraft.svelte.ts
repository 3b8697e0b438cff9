import { windowStorage } from '../../stores/windowStorage.ts';
import { applyYaml } from '../applyYaml.ts';

/** An object's text, as somebody may be changing it. What they have typed is there again when the page was loaded anew. */
export class YamlDraft {
  text: string = $state('');
  isApplying: boolean = $state(false);

  /** The newest text that is not the user's, or that was applied. */
  #base: string = $state('');
  /** What the user has begun with. */
  #origin = '';
  /** What the cluster has told last. */
  #newest = '';

  constructor(
    private readonly contextName: string,
    private readonly key: string,
  ) {
    const kept = windowStorage.get(key);
    if (kept) [this.text, this.#origin] = JSON.parse(kept);
  }

  get isChanged(): boolean {
    return this.text !== this.#base;
  }

  /** What the user has typed stays, however often the object changes. */
  follow(newest: string): void {
    if (!this.isChanged) this.text = this.#origin = newest;
    this.#base = this.#newest = newest;
  }

  edit(text: string): void {
    this.text = text;
    windowStorage.set(this.key, this.isChanged ? JSON.stringify([text, this.#origin]) : '');
  }

  async apply(): Promise<void> {
    const applied = this.text;
    const former = this.#newest;
    this.isApplying = true;
    const isApplied = await applyYaml(
      () => window.kubernetesApplyResourcesFromYAML(this.contextName, applied, this.#origin),
      () => 'Successfully applied Kubernetes YAML',
    );
    if (isApplied) {
      // The cluster can have told of the outcome before it answered.
      this.#base = this.#newest === former ? applied : this.#newest;
      this.#origin = applied;
      if (this.text === applied) this.revert();
      else this.edit(this.text);
    }
    this.isApplying = false;
  }

  revert(): void {
    this.#origin = this.#base;
    this.edit(this.#base);
  }
}
