/*
 * Assigns an image check to a kind, which gives it a title, an icon and a colour. A check that
 * passed is of the kind `success` whatever its severity; others go by severity, with a fallback
 * for those that match no listed kind.
 */
import {
  faCircleCheck,
  faCircleExclamation,
  faCircleInfo,
  faTriangleExclamation,
} from '@fortawesome/free-solid-svg-icons';
import type { ImageCheck } from '@velkor-desktop/core-api/image-checks';
import type { IconType } from '@velkor-desktop/ui';

/** What checks are told apart by: how bad it is that they failed, or that they passed. */
export interface CheckKind {
  id: ImageCheck['severity'] | 'success';
  title: string;
  icon: IconType;
  color: string;
}

/** The kinds that can be left out. */
export const checkKinds: readonly CheckKind[] = [
  { id: 'critical', title: 'Critical', icon: faCircleExclamation, color: 'text-(--kx-state-error)' },
  { id: 'high', title: 'High', icon: faTriangleExclamation, color: 'text-(--kx-state-warning)' },
  { id: 'medium', title: 'Medium', icon: faTriangleExclamation, color: 'text-(--kx-severity-medium)' },
  { id: 'low', title: 'Low', icon: faCircleInfo, color: 'text-(--kx-severity-low)' },
  { id: 'success', title: 'Passed', icon: faCircleCheck, color: 'text-(--kx-state-success)' },
];

/**
 * Kept out of `checkKinds`, so a failed check without a known severity still gets a title but is
 * no kind to leave out.
 */
const unknownSeverity: CheckKind = { id: undefined, title: 'Failed', icon: faCircleInfo, color: '' };

export function getCheckKind({ status, severity }: ImageCheck): CheckKind {
  // A passed check marked `critical` gives `success` here, not `critical`.
  const id = status === 'success' ? status : severity;
  return checkKinds.find(kind => kind.id === id) ?? unknownSeverity;
}
