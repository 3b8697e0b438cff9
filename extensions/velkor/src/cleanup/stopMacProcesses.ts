import { type Logger, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { attemptEach } from './attemptEach.ts';

/** What runs machines, or connects them with the network. Other programs may have the same words among their arguments. */
const HELPER = /^\s*(\d+)\s+(?:\S*\/)?(?:gvproxy|qemu-system-\w+|vfkit|krunkit)(?:\s|$)/;

export async function stopMacProcesses(logger: Logger): Promise<void> {
  const args = ['-axww', '-o', 'pid=', '-o', 'command='];
  const { stdout } = await askProgram(token => process.exec('ps', args, { token }));
  const ids = stdout
    .split('\n')
    .filter(line => line.includes('velkor'))
    .flatMap(line => HELPER.exec(line)?.[1] ?? []);
  await attemptEach(ids, 'Error terminating process', logger, id => {
    logger.log(`Terminating process ${id}`);
    return process.exec('/bin/kill', ['-SIGTERM', id]);
  });
}
