import http from 'node:http';
import https from 'node:https';
import type { CurrentProxy } from './proxyUrlFor.ts';
import { wrapHttpModule } from './wrapHttpModule.ts';

/** What extensions get in place of the HTTP modules of Node.js. */
export function createHttpModuleOverrides(proxyService: CurrentProxy) {
  return {
    http: { ...http, ...wrapHttpModule(http, proxyService) },
    https: { ...https, ...wrapHttpModule(https, proxyService) },
  };
}
