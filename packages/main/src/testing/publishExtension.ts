/*
 * Packs an extension into a single-layer image and passes it to `moveImage`, which puts it into
 * the registry. The files are archived under `extension`, so that is their folder at the image's
 * root.
 */
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import type { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { create } from 'tar';
import { moveImage } from './publishImage.ts';

/**
 * One Dockerfile instruction per line, because the text is split at line breaks and each piece
 * becomes a `--change` argument of `docker import`.
 */
const LABELS = `LABEL org.opencontainers.image.title=Sample org.opencontainers.image.description=Sample
LABEL org.opencontainers.image.vendor=Acme io.velkor-desktop.api.version=^0.0.1`;

/** Publishes an extension in an image that the engine makes. Answers the image's name. */
export async function publishExtension(
  engine: DockerEngine,
  registry: TokenRegistry,
  manifest: { name: string; [entry: string]: unknown },
  code?: string,
  repository = manifest.name,
): Promise<string> {
  const folder = await createTemporaryFolder();
  const archive = join(folder, 'image.tar');
  await writeExtension(join(folder, 'extension'), manifest, code);
  // Without its owner, whom the engine may not know.
  await create({ file: archive, cwd: folder, portable: true }, ['extension']);
  const id = await engine.docker(
    'import',
    ...LABELS.split('\n').flatMap(label => ['--change', label]),
    archive,
  );
  // The manifest's version becomes the tag: `1.2.0` gives `name:1.2.0`, and without a version it
  // is `latest`.
  return moveImage(engine, registry, id, repository, String(manifest.version ?? 'latest'));
}
