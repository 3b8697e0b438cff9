import Module from 'node:module';

/** What Node.js loads CommonJS modules with. Its own parts call it too, so that replacing it reaches every module. */
export interface ModuleRuntime {
  _load(request: string, parent?: { filename?: string | null }, isMain?: boolean): unknown;
}

/** The types of Node.js leave it out. */
export function getModuleRuntime(): ModuleRuntime {
  const runtime: object = Module;
  if (!isModuleRuntime(runtime)) throw new Error('This Node.js has no entry point for loading modules');
  return runtime;
}

function isModuleRuntime(runtime: object): runtime is ModuleRuntime {
  return '_load' in runtime && typeof runtime._load === 'function';
}
