/** Says whether the extensions have been stopped, or there were none: the application may end. */
export interface ExtensionsStopped {
  val: boolean;
}

/** Under this symbol the container holds the one `ExtensionsStopped` record. */
export const ExtensionsStopped = Symbol.for('ExtensionsStopped');
