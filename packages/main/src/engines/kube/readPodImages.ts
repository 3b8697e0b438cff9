/*
 * Collects image names from YAML: each document is checked in steps, from object to kind to
 * containers, and each step has its own message. The first one that doesn't fit ends the whole
 * reading with an error.
 */
import { z } from 'zod';
import { requireDefined } from '../../errors/requireDefined.ts';
import { readYamlDocuments } from '../../files/readYamlDocuments.ts';

const Resource = z.object({ kind: z.string() });
/**
 * Containers stay unknown here, so that one without an image fails later with its own message.
 */
const Pod = z.object({ spec: z.object({ containers: z.array(z.unknown()) }) });
const Container = z.object({ image: z.string() });

/** The images of all containers in the pods of Kubernetes YAML. Fails when it isn't such. */
export async function readPodImages(yaml: string): Promise<string[]> {
  return (await readYamlDocuments(yaml)).flatMap(readImages);
}

function readImages(resource: unknown): string[] {
  if (typeof resource !== 'object' || resource === null) throw new Error('invalid resource');
  const { kind } = parse(Resource, resource, 'invalid kubernetes resource: missing kind field');
  // Other kinds, such as a Service, add no images and are no error.
  if (kind.toLowerCase() !== 'pod') return [];
  const { spec } = parse(Pod, resource, 'invalid kubernetes resource: pod missing spec field');
  const message = 'invalid kubernetes resource in: pod has a container without defined image';
  return spec.containers.map(container => parse(Container, container, message).image);
}

function parse<T>(schema: z.ZodType<T>, value: unknown, message: string): T {
  // A failed safeParse has no data, so the given message is thrown in place of zod's own.
  return requireDefined(schema.safeParse(value).data, message);
}
