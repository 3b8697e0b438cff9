import type { ContributionInfo } from '../contribution-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const contributions = area('contributions', {
  /** The pages of all installed Docker Desktop extensions. */
  listContributions: request<[], ContributionInfo[]>(),
});
