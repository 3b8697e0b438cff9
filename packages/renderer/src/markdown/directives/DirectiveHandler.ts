export interface Directive {
  /** The compiled label. */
  label?: string;
  attributes?: Readonly<Record<string, string>>;
  /** The whole directive as it was typed. */
  source: string;
}

/** Writes the directive's HTML; nothing when it isn't one that it can take. */
export type DirectiveHandler = (directive: Directive) => string | undefined;
