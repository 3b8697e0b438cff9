import { type Logger, process } from '@velkor-desktop/api';
import { attemptEach } from './attemptEach.ts';

/** What runs machines, or connects them with the network. Other programs may have the same words among their arguments. */
const HELPER = /^\s*(\d+)\s+(?:\S*\/)?(?:gvproxy|qemu-system-\w+|vfkit|krunkit)(?:\s|$)/;

export async function stopMacProcesses(logger: Logger): Promise<void> {
  const { stdout } = await process.exec('ps', ['-axww', '-o', 'pid=', '-o', 'command=']);
  const ids = stdout
    .split('\n')
    .filter(line => line.includes('velkor'))
    .flatMap(line => HELPER.exec(line)?.[1] ?? []);
  await attemptEach(ids, 'Error terminating process', logger, id => {
    logger.log(`Terminating process ${id}`);
    return process.exec('/bin/kill', ['-SIGTERM', id]);
  });
}
