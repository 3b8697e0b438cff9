import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';

/** What build services set, each its own and most of them `CI`. */
const VARIABLES = [
  'CI',
  'CONTINUOUS_INTEGRATION',
  'BUILD_NUMBER',
  'RUN_ID',
  'APPVEYOR',
  'BITBUCKET_BUILD_NUMBER',
  'BUILDKITE',
  'CIRCLECI',
  'CODEBUILD_BUILD_ID',
  'DRONE',
  'GITHUB_ACTIONS',
  'GITLAB_CI',
  'HUDSON_URL',
  'JENKINS_URL',
  'SEMAPHORE',
  'TEAMCITY_VERSION',
  'TF_BUILD',
  'TRAVIS',
];

/** Finds out whether a build service runs the application, and not a person. */
@injectable()
export class CiDetection {
  constructor(@inject(Host) private readonly host: Host) {}

  isCIEnvironment(environment: Readonly<NodeJS.ProcessEnv> = this.host.env): boolean {
    return VARIABLES.some(name => !['', 'false', '0'].includes(environment[name]?.toLowerCase() ?? ''));
  }
}
