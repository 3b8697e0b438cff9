import {
  faArrowDown,
  faArrowsRotate,
  faArrowUp,
  faCircleCheck,
  faCirclePause,
  faCircleQuestion,
  faCircleXmark,
  faTriangleExclamation,
} from '@fortawesome/free-solid-svg-icons';
import type { IconType } from '@velkor-desktop/ui';

/** How a state that a cluster reports is shown in a list. */
export interface ConditionLook {
  name: string;
  icon: IconType;
  /** A colour's name, without the prefix of its variable. */
  color: string;
}

export const conditionIcons = {
  success: faCircleCheck,
  failure: faTriangleExclamation,
  progress: faArrowsRotate,
  up: faArrowUp,
  down: faArrowDown,
  pause: faCirclePause,
  error: faCircleXmark,
  other: faCircleQuestion,
};
