import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { isInside } from '../files/isInside.ts';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import type { ModuleRuntime } from './ModuleRuntime.ts';

/** The module that each extension gets, or one of which each folder gets a copy of its own. */
type ModuleOverride = ((extension: AnalyzedExtension) => unknown) | Readonly<Record<string, unknown>>;

const require = createRequire(import.meta.url);

/** Loads the code of extensions, and gives it the application's modules in place of others. */
export class ModuleLoader {
  readonly #runtime: ModuleRuntime;
  readonly #analyzedExtensions: ReadonlyMap<string, AnalyzedExtension>;
  readonly #overrides = new Map<string, ModuleOverride>();
  /** By folder, then by name. */
  readonly #copies = new Map<string, Map<string, unknown>>();
  #hook: Disposable | undefined;

  constructor(runtime: ModuleRuntime, analyzedExtensions: ReadonlyMap<string, AnalyzedExtension>) {
    this.#runtime = runtime;
    this.#analyzedExtensions = analyzedExtensions;
  }

  /** By the name that extensions ask for. */
  addOverride(overrides: Readonly<Record<string, ModuleOverride>>): void {
    for (const [name, override] of Object.entries(overrides)) this.#overrides.set(name, override);
  }

  /** From now on extensions get the overrides. */
  overrideRequire(): void {
    this.#hook ??= this.#installHook();
  }

  dispose(): void {
    this.#hook?.dispose();
  }

  #installHook(): Disposable {
    const runtime = this.#runtime;
    const load = runtime._load;
    runtime._load = (request, parent, isMain) => {
      const name = request.replace(/^node:/, '');
      const override = this.#overrides.get(name);
      const file = parent?.filename;
      if (!override || !file) return Reflect.apply(load, runtime, [request, parent, isMain]);

      const extension = this.#findExtension(file);
      if (typeof override === 'function') {
        if (!extension) throw new Error(`Cannot find extension for ${dirname(file)}`);
        return override(extension);
      }
      // The application's own code gets the module itself.
      if (!extension) return Reflect.apply(load, runtime, [request, parent, isMain]);
      return this.#copyFor(dirname(file), name, override);
    };
    return Disposable.create(() => {
      runtime._load = load;
    });
  }

  #findExtension(file: string): AnalyzedExtension | undefined {
    return [...this.#analyzedExtensions.values()].find(({ path }) => isInside(path, file));
  }

  #copyFor(folder: string, name: string, original: object): unknown {
    const copies = this.#copies.get(folder) ?? new Map<string, unknown>();
    this.#copies.set(folder, copies);
    if (!copies.has(name)) copies.set(name, { ...original });
    return copies.get(name);
  }

  /** Reads the extension's files anew, as far as its main module needs them. */
  loadRuntime({ path, mainPath }: Pick<AnalyzedExtension, 'path' | 'mainPath'>): unknown {
    this.#unload(path);
    if (!mainPath) return undefined;
    try {
      return createRequire(mainPath)(mainPath);
    } catch (cause: unknown) {
      // So Node.js complains of what an `import` asks for, which the hook doesn't see.
      if (!/@velkor-desktop[\\/]api.* imported from /.test(messageOf(cause))) throw cause;
      const advice = 'Build it as CommonJS, into a file whose name ends with .cjs';
      throw new Error(`${mainPath} is an ES module, which gets no @velkor-desktop/api. ${advice}`, { cause });
    }
  }

  #unload(folder: string): void {
    // Native modules can't be loaded twice.
    const isStale = (file: string): boolean => isInside(folder, file) && !file.endsWith('.node');
    for (const [file, module] of Object.entries(require.cache)) {
      if (isStale(file)) delete require.cache[file];
      else if (module) module.children = module.children.filter(({ id }) => !isStale(id));
    }
    for (const copied of [...this.#copies.keys()]) {
      if (copied === folder || isInside(folder, copied)) this.#copies.delete(copied);
    }
  }
}
