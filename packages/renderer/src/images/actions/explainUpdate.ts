import { type ImageInfoUI, NO_NAME } from '../ImageInfoUI.ts';

const OBSTACLES: Record<string, string> = {
  USED: 'Cannot update an image used by a container',
  DELETING: 'Cannot update an image being deleted',
  UPDATING: 'Updating image',
};

/** Whether an image can be updated, and what that does or why not. */
export function explainUpdate({ status, name }: Pick<ImageInfoUI, 'status' | 'name'>): {
  isPossible: boolean;
  text: string;
} {
  const hasName = name !== '' && name !== NO_NAME;
  const obstacle = OBSTACLES[status] ?? (hasName ? undefined : 'Cannot update an image without tags');
  return { isPossible: !obstacle, text: obstacle ?? 'Update all tags of this image' };
}
