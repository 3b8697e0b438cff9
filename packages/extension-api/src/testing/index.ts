export { startFakeApi } from './api.ts';
export type { FakeApi, FakeApiOptions } from './FakeApi.ts';
