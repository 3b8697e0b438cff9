/** The values that when-clauses read. */
export interface ContextNamespace {
  /**
   * With the scope `onboarding` or `DockerCompatibility` the key becomes the extension's own: when-clauses of these places
   * name it by its short form. Under the key of a setting for new connections it is what the form proposes.
   */
  setValue(key: string, value: unknown, scope?: 'onboarding' | 'DockerCompatibility'): void;
}
