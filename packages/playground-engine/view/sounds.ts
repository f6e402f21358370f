/** Each sound is a few notes, in hertz. */
const tunes: Record<string, { notes: number[]; wave: OscillatorType }> = {
  chime: { notes: [880, 1319], wave: 'sine' },
  tada: { notes: [523, 659, 784, 1047], wave: 'triangle' },
  honk: { notes: [311, 0, 311], wave: 'sawtooth' },
  doorbell: { notes: [659, 659, 523, 523], wave: 'sine' },
  crash: { notes: [147, 110, 82, 62], wave: 'square' },
};

/** In seconds. */
const noteTime = 0.13;

let audio: AudioContext | undefined;

/** A browser that has not yet allowed sound stays silent: nothing is kept back for later. */
export function playSound(name: string): void {
  const tune = Object.hasOwn(tunes, name) ? tunes[name] : undefined;
  if (!tune || typeof AudioContext === 'undefined' || navigator.userActivation?.hasBeenActive === false)
    return;
  audio ??= new AudioContext();
  void audio.resume();
  for (const [index, frequency] of tune.notes.entries()) {
    const start = audio.currentTime + index * noteTime;
    const tone = new OscillatorNode(audio, { type: tune.wave, frequency });
    const loudness = new GainNode(audio, { gain: 0 });
    loudness.gain.setValueAtTime(0.12, start).exponentialRampToValueAtTime(0.01, start + noteTime * 1.5);
    tone.connect(loudness).connect(audio.destination);
    tone.start(start);
    tone.stop(start + noteTime * 1.5);
  }
}
