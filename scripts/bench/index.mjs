/*
 * Finds the measurements among the modules of this folder, chooses by the command line and prints
 * their rows. They run one after another, so that none disturbs the times of the next.
 */
import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** A measurement is a file here that exports a function `bench…`, which answers rows of {name, value, unit, aim}. */
const measurements = new Map();
for (const file of globSync('*.mjs', { cwd: import.meta.dirname }).sort()) {
  if (file === 'index.mjs') continue;
  const module = await import(pathToFileURL(join(import.meta.dirname, file)).href);
  const measure = Object.entries(module).find(([name]) => name.startsWith('bench'))?.[1];
  if (measure) measurements.set(file.replace('.mjs', ''), measure);
}

const wanted = process.argv.slice(2);
/**
 * An argument needs only the beginning of a file's name: `ta` chooses table. Without arguments,
 * all run.
 */
const chosen = [...measurements].filter(
  ([name]) => wanted.length === 0 || wanted.some(start => name.startsWith(start)),
);
if (chosen.length === 0) {
  console.error(`Name some of these, or none for all: ${[...measurements.keys()].join(', ')}`);
  process.exit(1);
}

for (const [subject, measure] of chosen) {
  console.log(`\n${subject}`);
  for (const { name, value, unit, aim } of await measure()) {
    const amount = `${Math.round(value * 100) / 100} ${unit}`;
    console.log(`  ${name.padEnd(60)} ${amount.padStart(12)}   aim: ${aim ?? '–'}`);
  }
}
// Ends the process even if a measurement has left a connection or timer open.
process.exit(0);
