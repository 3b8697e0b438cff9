import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from './createTemporaryFolder.ts';
import type { DockerEngine } from './DockerEngine.ts';
import { publishImage } from './publishImage.ts';
import type { TokenRegistry } from './TokenRegistry.ts';
import { writeExtension } from './writeExtension.ts';

const DOCKERFILE = `FROM scratch
LABEL org.opencontainers.image.title="Sample" org.opencontainers.image.description="For tests" \\
  org.opencontainers.image.vendor="Acme" io.velkor-desktop.api.version=">= 0.0.1"
COPY extension /extension
`;

/** Publishes an extension as its author would. Answers the image's name. */
export async function publishExtension(
  engine: DockerEngine,
  registry: TokenRegistry,
  manifest: { name: string; [entry: string]: unknown },
  code?: string,
): Promise<string> {
  const folder = await createTemporaryFolder();
  await writeExtension(join(folder, 'extension'), manifest, code);
  await writeFile(join(folder, 'Dockerfile'), DOCKERFILE);
  return publishImage(engine, registry, folder, manifest.name, String(manifest.version ?? 'latest'));
}
