import { askWSL } from './runWSL.ts';

export interface WSLVersionInfo {
  wslVersion?: string;
  kernelVersion?: string;
  windowsVersion?: string;
}

/** Fails when WSL's program can't be run. */
export async function getWSLVersionData(): Promise<WSLVersionInfo> {
  const lines = (await askWSL('--version')).split('\n');
  return {
    wslVersion: readValue(lines[0], 'wsl'),
    kernelVersion: readValue(lines[1], 'kernel'),
    windowsVersion: readValue(lines[6], 'windows'),
  };
}

/** The labels are in the user's language, and some languages have a colon of their own. */
function readValue(line: string | undefined, word: string): string | undefined {
  const [, label = '', value] = /^(.*?)[:：﹕](.*)$/.exec(line?.trim() ?? '') ?? [];
  return label.toLowerCase().includes(word) ? value?.trim() : undefined;
}
