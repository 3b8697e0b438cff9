/** Where extensions come from that the user hasn't installed. */
export interface ExtensionSources {
  /** Holds a folder for each extension that is part of the application. */
  readonly builtIn: string;
  /** Where those are built, under the names of their folders, when the application runs from its sources. */
  readonly build?: string;
  /** Holds the extensions that were added to this build of the application. */
  readonly extra?: string;
  /** The process's arguments, which may name more folders. */
  readonly argv: readonly string[];
}

/** Under this symbol the container holds the `ExtensionSources`. */
export const ExtensionSources = Symbol.for('ExtensionSources');
