import {
  type Document,
  isNode,
  isScalar,
  type Node,
  type ParsedNode,
  parse,
  parseDocument,
  type SchemaOptions,
  visit,
} from 'yaml';
import { toPlainData } from '../toPlainData.ts';

/** Names are texts, also those that look like numbers. */
const SCHEMA: SchemaOptions = { schema: 'failsafe', customTags: ['null', 'bool'], merge: true };

/**
 * Parses a kubeconfig's text, for who changes it. Fails with the place of the first mistake, and never with what stands there: that
 * may be a password.
 */
export function parseKubeconfigYaml(text: string, { uniqueKeys = true } = {}): Document.Parsed<ParsedNode> {
  const document = parseDocument(text, { ...SCHEMA, uniqueKeys, keepSourceTokens: true });
  const [error] = document.errors;
  if (!error) return document;
  const [place] = error.linePos ?? [];
  throw new Error(`It isn't valid YAML${place ? ` at line ${place.line}, column ${place.col}` : ''}.`);
}

/** What a kubeconfig's text says; nothing for an empty one. Of a key that stands twice, the last one counts. */
export function readKubeconfigYaml<Content>(text: string): Content | undefined {
  const document = parseKubeconfigYaml(text, { uniqueKeys: false });
  visit(document, {
    Pair(_index, { key, value }) {
      if (isScalar(key) && key.value === 'extension' && isNode(value)) readNumbers(value);
    },
  });
  try {
    return toPlainData<Content>(document) ?? undefined;
  } catch {
    throw new Error("It isn't valid YAML: an alias in it stands for nothing, or a key is a list or a map.");
  }
}

/** In what belongs to other programs, a number is one. */
function readNumbers(extension: Node): void {
  visit(extension, {
    Scalar(_index, scalar) {
      if (scalar.type === 'PLAIN' && scalar.source) scalar.value = parse(scalar.source);
    },
  });
}
