import type { LearningGuideConfig } from '../learning-guide-config.ts';
import type { WelcomeMessages } from '../welcome-messages.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const welcome = area('welcome', {
  getWelcomeMessages: request<[], WelcomeMessages>(),
  /** They start with another one every hour. */
  listGuides: request<[], readonly LearningGuideConfig[]>('learning-center:listGuides'),
});
