export { humanizeAge } from './humanizeAge.ts';
