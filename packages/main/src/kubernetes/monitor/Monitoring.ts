import { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import type { ContextsManager } from './ContextsManager.ts';

/** Keeps a monitor while one is wanted, and has it follow the kubeconfig. Its steps run one after the other. */
export class Monitoring {
  #monitor: ContextsManager | undefined;
  #kubeconfig: Kubeconfig | undefined;
  #last: Promise<void> = Promise.resolve();
  #isDisposed = false;

  constructor(private readonly createMonitor: () => ContextsManager) {}

  /** Nothing while none is wanted. */
  get monitor(): ContextsManager | undefined {
    return this.#monitor;
  }

  start(): Promise<void> {
    return this.#run(async () => {
      this.#monitor ??= this.createMonitor();
      if (this.#kubeconfig) this.#monitor.update(this.#kubeconfig);
    });
  }

  stop(): Promise<void> {
    return this.#run(async () => {
      // The page hears that nothing is known any longer.
      this.#monitor?.update(Kubeconfig.empty);
      this.#end();
    });
  }

  update(kubeconfig: Kubeconfig): Promise<void> {
    this.#kubeconfig = kubeconfig;
    return this.#run(async () => {
      // A newer one has come in the meantime.
      if (this.#kubeconfig === kubeconfig) this.#monitor?.update(kubeconfig);
    });
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#end();
  }

  #end(): void {
    this.#monitor?.dispose();
    this.#monitor = undefined;
  }

  #run(step: () => Promise<void>): Promise<void> {
    const result = this.#last.then(() => (this.#isDisposed ? undefined : step()));
    this.#last = result.catch(() => {});
    return result;
  }
}
