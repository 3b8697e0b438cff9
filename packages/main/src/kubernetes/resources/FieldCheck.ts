import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { isFields } from './createMergePatch.ts';
import type { Manifest } from './Manifest.ts';

/** The first one of Kubernetes 1 that refuses unknown fields itself. */
const STRICT_VERSION = 25;

interface Schema {
  $ref?: string;
  properties?: Record<string, Schema>;
  additionalProperties?: Schema;
  items?: Schema;
  'x-kubernetes-group-version-kind'?: { group: string; version: string; kind: string }[];
}

type Schemas = Readonly<Record<string, Schema>>;

/** Refuses misspelt fields in the place of older clusters, which pass over them without a word. */
export class FieldCheck {
  #schemas: Promise<Schemas> | undefined;

  constructor(private readonly client: ClusterClient) {}

  async check(object: Manifest): Promise<void> {
    this.#schemas ??= this.#load();
    const schemas = await this.#schemas;
    const [version = '', group = ''] = object.apiVersion.split('/').reverse();
    const schema = Object.values(schemas).find(candidate =>
      candidate['x-kubernetes-group-version-kind']?.some(
        known => known.kind === object.kind && known.version === version && known.group === group,
      ),
    );
    const unknown = schema ? listUnknown(schemas, schema, object) : [];
    if (unknown.length > 0) throw new Error(`${object.kind} has no field "${unknown.join('" or "')}".`);
  }

  async #load(): Promise<Schemas> {
    try {
      const { minor } = await this.client.request<{ minor: string }>('/version');
      if (Number.parseInt(minor, 10) >= STRICT_VERSION) return {};
      return (await this.client.request<{ definitions: Schemas }>('/openapi/v2')).definitions;
    } catch (error: unknown) {
      if (!(error instanceof ClusterError) || error.status === undefined) throw error;
      // Who may not read what fields there are may still be allowed to use them.
      console.warn(`${this.client.address} doesn't say which fields it knows`, error);
      return {};
    }
  }
}

/** The paths of fields that aren't in the schema. What a schema doesn't describe can be anything. */
function listUnknown(schemas: Schemas, schema: Schema, value: unknown, path = ''): string[] {
  const { properties, additionalProperties, items } =
    schemas[schema.$ref?.replace('#/definitions/', '') ?? ''] ?? schema;
  if (Array.isArray(value)) {
    return items
      ? value.flatMap((entry, index) => listUnknown(schemas, items, entry, `${path}[${index}]`))
      : [];
  }
  if (!isFields(value)) return [];
  return Object.entries(value).flatMap(([name, field]) => {
    const place = path ? `${path}.${name}` : name;
    const part = properties?.[name] ?? additionalProperties;
    if (part) return listUnknown(schemas, part, field, place);
    return properties ? [place] : [];
  });
}
