/** What the page is to ask the user. */
export interface QuestionRequest {
  /** The page answers by it. */
  id: number;
  /** Another question was on the screen until now: the user may still mean that one. */
  hasWaited?: boolean;
}
