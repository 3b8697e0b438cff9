/** What the feedback form sends to the makers. */
export interface FeedbackProperties {
  category: string;
  /** From 1 to 4. */
  rating: number;
  comment?: string;
  contact?: string;
}

/** An issue that the feedback form prepares for the product's tracker on GitHub. */
export interface GitHubIssue {
  category: 'bug' | 'feature';
  title: string;
  description: string;
  includeSystemInfo: boolean;
  includeExtensionInfo: boolean;
}

export interface FeedbackMessages {
  experienceLabel: string;
  thankYouMessage: string;
  gitHubStarsMessage: string;
}

/** Pages of the product's issue tracker. */
export interface GitHubFeedbackLinks {
  bug: string;
  feature: string;
  issues: string;
}
