/*
 * Checks that the schemas in `contour.yaml` refuse wrongly typed values. Each row pairs a kind and
 * a YAML text with the paths at which mistakes are expected. The test finds the definition of that
 * kind, takes the schema of its first version, and `findMistakes` walks schema and value side by
 * side to collect those paths.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { parse, parseAllDocuments } from 'yaml';

interface Schema {
  type: string;
  properties?: Record<string, Schema>;
  items?: Schema;
}

/** The paths at which a cluster refuses the value. */
function findMistakes({ type, properties = {}, items }: Schema, value: unknown, path = ''): string[] {
  if (Array.isArray(value) && type === 'array') {
    return value.flatMap((entry, index) => (items ? findMistakes(items, entry, `${path}/${index}`) : []));
  }
  // A key that the schema doesn't list is passed over, so `custom` in PROXY is no mistake.
  if (typeof value === 'object' && value && !Array.isArray(value) && type === 'object') {
    return Object.entries(value).flatMap(([key, member]) =>
      properties[key] ? findMistakes(properties[key], member, `${path}/${key}`) : [],
    );
  }
  // `typeof` never answers 'integer', hence the case of its own. The port "80" is a string where
  // an integer is due, so its path is the answer.
  const isRight = type === 'integer' ? Number.isInteger(value) : typeof value === type;
  return isRight ? [] : [path];
}

const PROXY = `
spec:
  virtualhost: { fqdn: shop.example.com, tls: { secretName: shop, passthrough: false } }
  routes:
    - conditions: [{ prefix: /api }, { header: { name: x-test, present: true } }]
      services: [{ name: api, port: 80, weight: 10 }]
      timeoutPolicy: { response: 5s }
      rateLimitPolicy: { local: { requests: 5, unit: second } }
      custom: { anything: 1 }
  tcpproxy: { services: [{ name: mail, port: 25 }] }
`;

const EXTENSION_SERVICE = `
spec: { services: [{ name: login, port: 9000 }], circuitBreakerPolicy: { maxRequests: 5 } }
`;

// `replace` changes the first match only: '5,' hits `requests: 5,`, since `5s` has no comma behind
// it.
test.each([
  ['HTTPProxy', PROXY, []],
  ['HTTPProxy', PROXY.replace('port: 80', 'port: "80"'), ['/spec/routes/0/services/0/port']],
  ['HTTPProxy', PROXY.replace('port: 25', 'port: smtp'), ['/spec/tcpproxy/services/0/port']],
  [
    'HTTPProxy',
    PROXY.replace('present: true', 'present: "yes"'),
    ['/spec/routes/0/conditions/1/header/present'],
  ],
  ['HTTPProxy', PROXY.replace('shop.example.com', '[a, b]'), ['/spec/virtualhost/fqdn']],
  ['HTTPProxy', PROXY.replace('5,', '"5",'), ['/spec/routes/0/rateLimitPolicy/local/requests']],
  ['ExtensionService', EXTENSION_SERVICE, []],
  ['ExtensionService', EXTENSION_SERVICE.replace('5', 'few'), ['/spec/circuitBreakerPolicy/maxRequests']],
])(
  'a cluster refuses an %s that would keep Contour from reading all others',
  async (kind, text, mistakes) => {
    const manifest = await readFile(join(import.meta.dirname, '../../contour.yaml'), 'utf-8');
    // The manifest holds other objects too; those without `spec.names` are skipped by the optional
    // chaining.
    const definition = parseAllDocuments(manifest)
      .map(document => document.toJS())
      .find(({ spec }) => spec?.names?.kind === kind);
    expect(findMistakes(definition.spec.versions[0].schema.openAPIV3Schema, parse(text))).toEqual(mistakes);
  },
);
