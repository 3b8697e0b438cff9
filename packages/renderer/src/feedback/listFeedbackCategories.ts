/*
 * Builds the options of a feedback dropdown, in a fixed order: two that are offered whatever the
 * links are, then those that depend on which links are known.
 */
import type { GitHubFeedbackLinks } from '@velkor-desktop/core-api/feedback';

/** What the user can write about, as the options of a dropdown. */
export function listFeedbackCategories(
  { bug, feature }: Partial<GitHubFeedbackLinks>,
  otherLinks: Readonly<Record<string, string>>,
): { value: string; label: string }[] {
  // This option takes the place of both GitHub ones: with a link for bugs or features it is left
  // out, however many other links exist.
  const hasOther = !bug && !feature && Object.keys(otherLinks).length > 0;
  return [
    { value: 'developers', label: '💬 Direct your words to the developers' },
    { value: 'design', label: '🎨 User experience or design thoughts' },
    ...(feature ? [{ value: 'feature', label: '🚀 Feature request' }] : []),
    ...(bug ? [{ value: 'bug', label: '🪲 Bug' }] : []),
    ...(hasOther ? [{ value: 'other', label: '❓ Other' }] : []),
  ];
}
