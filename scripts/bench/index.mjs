import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** A measurement is a file here that exports a function `bench…`, which answers rows of {name, value, unit, aim}. */
const wanted = process.argv.slice(2);
const files = globSync('*.mjs', { cwd: import.meta.dirname })
  .filter(file => file !== 'index.mjs')
  .filter(file => wanted.length === 0 || wanted.some(name => file.startsWith(name)));

for (const file of files.sort()) {
  const module = await import(pathToFileURL(join(import.meta.dirname, file)).href);
  const measure = Object.entries(module).find(([name]) => name.startsWith('bench'))?.[1];
  if (!measure) continue;
  console.log(`\n${file.replace('.mjs', '')}`);
  for (const { name, value, unit, aim } of await measure()) {
    const amount = `${Math.round(value * 100) / 100} ${unit}`;
    console.log(`  ${name.padEnd(60)} ${amount.padStart(12)}   aim: ${aim ?? '–'}`);
  }
}
process.exit(0);
