/*
 * Turns a status, an error and the ability to start into a label and one button. The first check
 * that fits decides, so their order matters.
 */
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { ActionButtonType } from '@velkor-desktop/ui';

interface ConnectionAction {
  /** The state in a word. */
  label: string;
  buttonText: string;
  buttonType: Exclude<ActionButtonType, 'tab'>;
}

const STATES = new Map([
  ['started', 'Running'],
  ['stopped', 'Stopped'],
  ['unknown', 'Unknown'],
  ['starting', 'Starting'],
  ['stopping', 'Stopping'],
]);
const VIEWED = ['started', 'starting', 'stopping', 'stopped', 'configured'];

/** What the user can do about a connection or a provider in this status. */
export function connectionAction(
  status: string,
  { name, canStart }: Pick<ProviderInfo, 'name' | 'canStart'>,
  error?: string,
): ConnectionAction {
  const label = error ? 'Error' : (STATES.get(status) ?? status);
  // Without `canStart` an error changes only the label: 'started' then gives 'Error' with the
  // button 'View'.
  if (error && canStart) return { label, buttonText: `Retry ${name}`, buttonType: 'danger' };
  if (canStart && ['stopped', 'configured'].includes(status)) {
    return { label, buttonText: `Start ${name}`, buttonType: 'primary' };
  }
  if (status === 'unknown') return { label, buttonText: 'See Details in Resources', buttonType: 'danger' };
  if (VIEWED.includes(status)) return { label, buttonText: 'View', buttonType: 'secondary' };
  // What is left, such as 'installed', has its raw status as the label.
  return { label, buttonText: `Set up ${name}`, buttonType: 'primary' };
}
