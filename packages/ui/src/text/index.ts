export { humanizeAge } from './humanizeAge.ts';
export { liveAge } from './liveAge.ts';
