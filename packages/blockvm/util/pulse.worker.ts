/**
 * Keeps time for the page. Browsers slow the timers of a hidden tab down to one a second, but not those of a worker, and
 * a robot keeps moving while its tab is hidden.
 */
export interface PulseRequest {
  id: number;
  ms: number;
}

const scope = globalThis as unknown as {
  onmessage: ((event: MessageEvent<PulseRequest>) => void) | null;
  postMessage(id: number): void;
};

scope.onmessage = ({ data: { id, ms } }) => void setTimeout(() => scope.postMessage(id), ms);
