import type { Component } from 'svelte';

export interface Family {
  name: string;
  /** The names of the components that the section shows, in its order. */
  components: string[];
  section: Component;
}

const sections = import.meta.glob<Component>('./sections/*.svelte', { eager: true, import: 'default' });
const sources = import.meta.glob<string>('./sections/*.svelte', {
  eager: true,
  import: 'default',
  query: '?raw',
});

function headings(source = ''): string[] {
  return [...source.matchAll(/<h2[^>]*>([^<{]+)<\/h2>/g)].map(([, heading = '']) => heading.trim());
}

/** Every file of the folder `sections` is a family. */
export const families: Family[] = Object.entries(sections).map(([path, section]) => ({
  name: path.replace(/^.*\/(.+)\.svelte$/, '$1'),
  components: headings(sources[path]),
  section,
}));

/** The families that show something of that name, each with its matching components. */
export function findFamilies(term: string): Family[] {
  const wanted = term.trim().toLowerCase();
  const matches = (name: string): boolean => name.toLowerCase().includes(wanted);
  return families
    .map(family =>
      matches(family.name) ? family : { ...family, components: family.components.filter(matches) },
    )
    .filter(family => matches(family.name) || family.components.length > 0);
}
