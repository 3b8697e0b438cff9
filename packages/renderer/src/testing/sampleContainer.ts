/*
 * Builds container records for tests, with defaults that the given fields replace.
 */
import type { ContainerInfo } from '@velkor-desktop/core-api/container-info';

/**
 * Goes on counting across tests, so ids stay distinct but depend on the order of calls. The first
 * is 63 zeros and a 1.
 */
let count = 0;

/** A running container of a Docker engine, with an id of its own. */
export function sampleContainer(fields: Partial<ContainerInfo> = {}): ContainerInfo {
  return {
    Id: `${++count}`.padStart(64, '0'),
    Names: ['/web'],
    Image: 'nginx',
    ImageID: 'sha256:123',
    Created: 1,
    State: 'running',
    StartedAt: '2024-05-01T08:00:00Z',
    Ports: [],
    Labels: {},
    ImageBase64RepoTag: btoa(fields.Image ?? 'nginx'),
    engineId: 'docker.default',
    engineName: 'Docker',
    engineType: 'docker',
    ...fields,
  };
}

/**
 * Pass these as Labels to make a container part of a Compose project.
 */
export function composeLabels(project: string): Record<string, string> {
  return { 'com.docker.compose.project': project };
}
