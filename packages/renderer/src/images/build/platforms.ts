/*
 * Lists the platforms to choose from, and splits the text in which a build form keeps its choice.
 * The form needs at least one entry of that text before it can build, and the build itself goes by
 * whether there is exactly one.
 */
import { faLinux } from '@fortawesome/free-brands-svg-icons';
import type { IconType } from '@velkor-desktop/ui';
import WebAssemblyIcon from '../../icons/WebAssemblyIcon.svelte';

export interface Platform {
  title: string;
  badge: string;
  value: string;
  icon: IconType;
}

export const MAIN_PLATFORMS: readonly Platform[] = [
  { title: 'Intel and AMD x86_64 systems', badge: 'AMD64', value: 'linux/amd64', icon: faLinux },
  { title: 'ARM® aarch64 systems', badge: 'ARM64', value: 'linux/arm64', icon: faLinux },
];

export const FURTHER_PLATFORMS: readonly Platform[] = [
  { title: 'Power ppc64le systems', badge: 'PPC64LE', value: 'linux/ppc64le', icon: faLinux },
  { title: 'IBM s390x zSystems', badge: 'S390X', value: 'linux/s390x', icon: faLinux },
  { title: 'WebAssembly', badge: 'WASI', value: 'wasi/wasm', icon: WebAssemblyIcon },
];

/** The platforms of a text that joins them by commas. */
export function getPlatforms(text: string): string[] {
  // `'linux/amd64, ,linux/arm64'` gives two entries. An empty text gives none: `split` makes
  // `['']` of it, which the filter drops.
  return text
    .split(',')
    .map(platform => platform.trim())
    .filter(Boolean);
}
