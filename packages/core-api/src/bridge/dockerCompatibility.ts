/*
 * Lets the page ask how the system's Docker socket is mapped, through one request without
 * arguments.
 */
import type { DockerCompatibilityInfo } from '../docker-compatibility-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const dockerCompatibility = area('docker-compatibility', {
  getSystemDockerSocketMappingStatus: request<[], DockerCompatibilityInfo>(),
});
