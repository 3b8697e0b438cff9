/*
 * Answers the page's feedback requests with the handler, and maps previewOnGitHub by hand, since
 * the handler's method for it is named openGitHubIssue.
 */
import { feedback } from '@velkor-desktop/core-api/bridge/feedback';
import type { GitHubIssue } from '@velkor-desktop/core-api/feedback';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { FeedbackHandler } from './FeedbackHandler.ts';

export function handleFeedbackRequests(requests: PageRequests, feedbackHandler: FeedbackHandler): void {
  requests.answer(feedback, feedbackHandler, {
    previewOnGitHub: (issue: GitHubIssue) => feedbackHandler.openGitHubIssue(issue),
  });
}
