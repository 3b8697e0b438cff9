import { z } from 'zod';
import { type Fields, isFields } from './createMergePatch.ts';
import { type Manifest, manifest, withoutServerFields } from './Manifest.ts';

const LAST_APPLIED = 'kubectl.kubernetes.io/last-applied-configuration';
/** In bytes, of all that an object has. */
const MOST_ANNOTATIONS = 256 * 1024;
const LONGEST_NAME = 253;
/** What configuration maps and secrets hold. */
const CONTENTS = ['data', 'binaryData', 'stringData'];

const annotationsSchema = z.record(z.string(), z.unknown()).nullish();

/** What is sent of a manifest. It carries itself along, so that the next one shows what was taken out. */
export function prepare(given: Manifest, namespace?: string): Manifest {
  const own = annotationsSchema.safeParse(given.metadata.annotations);
  if (!own.success) return withoutServerFields(given);
  const { [LAST_APPLIED]: _, ...annotations } = own.data ?? {};
  const received = { ...given, metadata: { ...given.metadata, annotations } };
  const { status: __, ...object } = withEncodedTexts(withoutServerFields(received));
  const all = { ...annotations, [LAST_APPLIED]: JSON.stringify(received) };
  return { ...object, metadata: { ...object.metadata, annotations: all, namespace } };
}

/** The manifest that was applied before, with this tool or another. */
export function readLastApplied({ metadata }: Manifest): Fields {
  const annotations = annotationsSchema.safeParse(metadata.annotations).data;
  try {
    return prepare(manifest.parse(JSON.parse(String(annotations?.[LAST_APPLIED]))));
  } catch {
    // There is none, or somebody has changed it.
    return {};
  }
}

/** A large object has no room for the manifest that it was made of, but mostly for the names in it: they show what was taken out. */
export function withFittingAnnotations(object: Fields): Fields {
  const metadata = Object(object.metadata);
  const { [LAST_APPLIED]: whole, ...others } = metadata.annotations ?? {};
  if (whole === undefined || fit(metadata.annotations)) return object;
  const annotations = { ...others, [LAST_APPLIED]: withoutTexts(whole) };
  return { ...object, metadata: { ...metadata, annotations: fit(annotations) ? annotations : others } };
}

function fit(annotations: Fields): boolean {
  return Buffer.byteLength(Object.entries(annotations).flat().join('')) <= MOST_ANNOTATIONS;
}

/** Short ones stay where they may tell the entries of a list apart. */
function withoutTexts(json: string): string {
  const empty = (value: unknown): unknown => (typeof value === 'string' ? '' : value);
  return JSON.stringify(JSON.parse(json), (name, value: unknown) => {
    if (typeof value === 'string' && value.length > LONGEST_NAME) return '';
    if (!CONTENTS.includes(name) || !isFields(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, content]) => [key, empty(content)]));
  });
}

/** A secret keeps what is written as `stringData` among its `data`: only there can it be taken out again. */
function withEncodedTexts(given: Manifest): Manifest {
  const { stringData, ...secret } = given;
  const { data: texts } = z.record(z.string(), z.string()).safeParse(stringData);
  if (given.kind !== 'Secret' || given.apiVersion !== 'v1' || !texts) return given;
  const encoded = Object.entries(texts).map(([key, text]) => [key, Buffer.from(text).toString('base64')]);
  return { ...secret, data: { ...Object(given.data), ...Object.fromEntries(encoded) } };
}
