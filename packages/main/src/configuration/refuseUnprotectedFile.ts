import { execFile } from 'node:child_process';
import { dirname } from 'node:path';
import { promisify } from 'node:util';
import { ANSWER_TIME_LIMIT } from '@velkor-desktop/core-api/askProgram';
import { quoteForPowerShell } from '@velkor-desktop/system/quoteForPowerShell';
import type { Host } from '../host/Host.ts';

/** SYSTEM and the Administrators, in both ways to write them. */
const TRUSTED = ['SY', 'BA', 'S-1-5-18', 'S-1-5-32-544'];

/** What the names of rights mean for files and folders. */
const RIGHTS = new Map([
  ['CC', 0x1],
  ['DC', 0x2],
  ['LC', 0x4],
  ['SW', 0x8],
  ['RP', 0x10],
  ['WP', 0x20],
  ['DT', 0x40],
  ['LO', 0x80],
  ['CR', 0x100],
  ['SD', 0x1_0000],
  ['RC', 0x2_0000],
  ['WD', 0x4_0000],
  ['WO', 0x8_0000],
  ['FR', 0x12_0089],
  ['FX', 0x12_00a0],
  ['FW', 0x12_0116],
  ['FA', 0x1f_01ff],
  ['GA', 0x1000_0000],
  ['GX', 0x2000_0000],
  ['GW', 0x4000_0000],
  ['GR', 0x8000_0000],
]);

/** To delete it, or to take it over. */
const TO_SEIZE = 0x100d_0000;
/** Also to write into it. */
const TO_CHANGE_FILE = TO_SEIZE | 0x4000_0006;
/** Also to delete what is in it. Everybody may make new files below `ProgramData`. */
const TO_CHANGE_FOLDER = TO_SEIZE | 0x40;

/** On Windows everybody can make folders where the administrator's settings lie. Fails if others could have written the file. */
export async function refuseUnprotectedFile(path: string, host: Host): Promise<void> {
  const paths = [path, dirname(path)].map(quoteForPowerShell).join();
  // An application started from PowerShell 7 hands on that one's modules, whose `Get-Acl` can't be loaded here.
  const command = `$env:PSModulePath = $PSHOME + '\\Modules'; (Get-Acl -LiteralPath ${paths}).Sddl`;
  const { stdout } = await promisify(execFile)(
    'powershell.exe',
    ['-NoProfile', '-NonInteractive', '-Command', command],
    { env: host.env, timeout: ANSWER_TIME_LIMIT, windowsHide: true },
  );
  const [file = '', folder = ''] = stdout.split(/\r?\n/);
  if (isProtected(file, TO_CHANGE_FILE) && isProtected(folder, TO_CHANGE_FOLDER)) return;
  throw new Error(
    `${path} is ignored, since others than administrators could have written it. Let "Administrators" own the file and its folder, and nobody else change them.`,
  );
}

/** Takes a security descriptor as Windows writes it, such as `O:BAG:SYD:AI(A;ID;FA;;;SY)(A;ID;FR;;;BU)`. */
function isProtected(descriptor: string, harmful: number): boolean {
  const [, owner = '', list] =
    /^O:(S-[\d-]+|[A-Z]{2}).*?D:[A-Z]*((?:\([^()]*\))+)(?:S:.*)?$/.exec(descriptor.trim()) ?? [];
  if (!TRUSTED.includes(owner) || !list) return false;
  return [...list.matchAll(/\((.*?)\)/g)].every(([, entry = '']) => {
    const [type, flags = '', rights = '', , , account = ''] = entry.split(';');
    const isForOthers = type !== 'D' && !TRUSTED.includes(account);
    const isOnlyInherited = flags.match(/../g)?.includes('IO');
    return !isForOthers || isOnlyInherited || (toMask(rights) & harmful) === 0;
  });
}

function toMask(rights: string): number {
  if (rights.startsWith('0x')) return Number(rights);
  // Whatever isn't known may be harmful.
  return (rights.match(/../g) ?? []).reduce((mask, name) => mask | (RIGHTS.get(name) ?? -1), 0);
}
