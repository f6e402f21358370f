import { createPort } from './port';

/** What the block editor uses of the speech output, which stands above it. */
export interface SpeechServices {
  /** The page can speak. */
  isSupported(): boolean;
  isSpeaking(): boolean;
  /** Speaks the text in place of what is being spoken. */
  speak(text: string): void;
  stop(): void;
  /** The text of a block's field as it is said: "▲" becomes "up". */
  correctFieldStrings(text: string): string;
}

export const speechPort = createPort<SpeechServices>();
