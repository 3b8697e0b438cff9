import { setTimeout } from 'node:timers/promises';
import { openConfigurationRegistry } from '../testing/openConfigurationRegistry.ts';

// Raises a hundred settings, one after the other and again and again, until the process is killed. They are large, so
// that most of the time is spent writing.
const registry = await openConfigurationRegistry(process.env.SETTINGS_FOLDER ?? '');
const [start] = registry.getConfiguration('test').get('setting99', [0]);
process.send?.('started');
for (let round = start + 1; ; round++) {
  for (let index = 0; index < 100; index++) {
    await registry.updateConfigurationValue(`test.setting${index}`, [round, 'x'.repeat(10_000)]);
    // Lets writes start between the changes.
    await setTimeout(1);
  }
  await registry.asyncDispose();
}
