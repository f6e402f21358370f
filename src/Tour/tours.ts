/** What a guided tour is made of. */
export interface TourStep {
  /** Translated. */
  title: string;
  content: string;
  /** Under the text, where the window has room for it. */
  picture?: { src: string; alt: string };
  /** Steps whose element is not in the window are passed over. */
  element: string | (() => Element | null);
  /** Where the card goes if the usual place would cover something. */
  side?: 'left' | 'right';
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
