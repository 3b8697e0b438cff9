/**
 * Escapes text and writes elements as strings. Attribute values are escaped on the way, but
 * content goes in as it is, so callers escape plain text first. True gives a bare attribute; false
 * and undefined give none.
 */
type Attributes = Readonly<Record<string, string | boolean | undefined>>;

const REFERENCES = new Map([
  ['"', '&quot;'],
  ['&', '&amp;'],
  ['>', '&gt;'],
  ['<', '&lt;'],
]);

export function escapeHtml(text: string): string {
  return text.replace(/["&<>]/g, character => REFERENCES.get(character) ?? character);
}

/**
 * One pass only: an escaped reference loses one level of escaping, not two.
 */
export function unescapeHtml(text: string): string {
  return text.replace(
    /&(?:quot|amp|gt|lt);/g,
    reference => [...REFERENCES].find(([, other]) => other === reference)?.[0] ?? reference,
  );
}

/** Writes an element, with the attributes that have a value. One without content has no end tag either. */
export function markup(name: string, attributes: Attributes, content?: string): string {
  const written = Object.entries(attributes).flatMap(([attribute, value]) => {
    if (value === undefined || value === false) return [];
    return value === true ? [` ${attribute}`] : [` ${attribute}="${escapeHtml(value)}"`];
  });
  return `<${name}${written.join('')}>${content === undefined ? '' : `${content}</${name}>`}`;
}
