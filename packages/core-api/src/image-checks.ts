/** An image checker that an extension offers. */
export interface ImageCheckerInfo {
  id: string;
  label: string;
}

/** What an image checker found. */
export interface ImageChecks {
  checks: ImageCheck[];
}

export interface ImageCheck {
  name: string;
  status: 'success' | 'failed';
  severity?: 'low' | 'medium' | 'high' | 'critical';
  /** Shown as it is, in spite of the field's name. */
  markdownDescription?: string;
}
