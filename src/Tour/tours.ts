/** What a guided tour is made of. */
export interface TourStep {
  /** Translated. */
  title: string;
  content: string;
  /** Steps whose element is not in the window are passed over. */
  element: string | (() => Element | null);
  onBeforeChangeToStep?: () => void;
  onAfterChangeToStep?: () => void;
}

export interface TourEnd {
  isCompleted: boolean;
  /** Index and title of the step that was showing. */
  step: number;
  title: string;
}

export interface Tour {
  steps: TourStep[];
  onStart?: () => void;
  onExitFunc?: (end: TourEnd) => void;
}
