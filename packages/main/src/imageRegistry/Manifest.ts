/*
 * Names the media types that registries use for manifests, indexes, configs and layers, and checks
 * the parsed JSON of a manifest. One schema takes both an image and an index, and its top-level
 * fields are all optional, so who gets a `Manifest` must look at `mediaType` or `manifests` to
 * tell which it is, and be ready for a missing `config`.
 */
import { z } from 'zod';

export const MediaType = {
  ociManifest: 'application/vnd.oci.image.manifest.v1+json',
  dockerManifest: 'application/vnd.docker.distribution.manifest.v2+json',
  ociIndex: 'application/vnd.oci.image.index.v1+json',
  dockerManifestList: 'application/vnd.docker.distribution.manifest.list.v2+json',
  ociConfig: 'application/vnd.oci.image.config.v1+json',
  dockerConfig: 'application/vnd.docker.container.image.v1+json',
  ociLayerGzip: 'application/vnd.oci.image.layer.v1.tar+gzip',
  dockerLayerGzip: 'application/vnd.docker.image.rootfs.diff.tar.gzip',
  ociLayerZstd: 'application/vnd.oci.image.layer.v1.tar+zstd',
} as const;

/**
 * Only the digest is required, since the entry's manifest is fetched by it.
 */
const ManifestEntrySchema = z.object({
  mediaType: z.string().optional(),
  digest: z.string(),
  platform: z.object({ os: z.string(), architecture: z.string() }).optional(),
});

/** What is read of a manifest: of an image, or of an index that leads to those of several platforms. */
export const ManifestSchema = z.object({
  schemaVersion: z.number().optional(),
  mediaType: z.string().optional(),
  manifests: z.array(ManifestEntrySchema).optional(),
  config: z.object({ mediaType: z.string().optional(), digest: z.string().optional() }).optional(),
  layers: z
    .array(z.object({ mediaType: z.string().optional(), digest: z.string(), size: z.unknown() }))
    .optional(),
});

export type ManifestEntry = z.infer<typeof ManifestEntrySchema>;
export type Manifest = z.infer<typeof ManifestSchema>;
