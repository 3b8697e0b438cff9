import type { FeedbackMessages, GitHubFeedbackLinks, GitHubIssue } from '../feedback.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const feedback = area('feedback', {
  /** Opens a new issue with these contents in the user's browser. */
  previewOnGitHub: request<[issue: GitHubIssue], void>('GitHubPreview'),
  getGitHubFeedbackLinks: request<[], GitHubFeedbackLinks>(),
  /** Addresses by title. */
  getFeedbackLinks: request<[], Readonly<Record<string, string>>>(),
  getFeedbackMessages: request<[], FeedbackMessages>(),
});
