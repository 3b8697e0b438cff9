import { faCircleExclamation, faCircleInfo, faTriangleExclamation } from '@fortawesome/free-solid-svg-icons';

/** How each type of notification looks, wherever it is shown. */
export const notificationLooks = {
  info: { icon: faCircleInfo, color: 'var(--kx-state-info)', name: 'info' },
  warn: { icon: faTriangleExclamation, color: 'var(--kx-state-warning)', name: 'warning' },
  error: { icon: faCircleExclamation, color: 'var(--kx-state-error)', name: 'failure' },
};
