/** Makes of any sound that the browser can read an MP3 file that fits a slot. */
import { fetchFile } from '@pelmora/basics';
import encoderFile from 'wasm-media-encoders/wasm/mp3?url';
import { bufferStartsWith } from '../helpers';
import { MediaRefusedError, type MediaSource, readSource, takingTurns } from './refusal';

const LONGEST_SECONDS = 30;
/** One channel at these rates is all that a small loudspeaker gives back. */
const SAMPLE_RATE = 32_000;
const KILOBITS = 48;
/** In bytes: a little more than the longest sound takes. */
const MAX_SOUND_SIZE = 200_000;

/** It begins with a tag, or with a frame of layer three. */
const isMP3 = (bytes: Uint8Array) =>
  bufferStartsWith(bytes, [0x49, 0x44, 0x33]) || (bytes[0] === 0xff && ((bytes[1] ?? 0) & 0xe6) === 0xe2);

async function encode(sound: AudioBuffer): Promise<Uint8Array> {
  const { createEncoder } = await import('wasm-media-encoders');
  const encoder = await createEncoder('audio/mpeg', await fetchFile(encoderFile));
  encoder.configure({ sampleRate: SAMPLE_RATE, channels: 1, bitrate: KILOBITS });
  const channels = Array.from({ length: sound.numberOfChannels }, (_, index) => sound.getChannelData(index));
  const pause = takingTurns();
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  const piece = SAMPLE_RATE / 4;
  for (let from = 0; from < sound.length; from += piece) {
    const mixed = Float32Array.from(
      { length: Math.min(piece, sound.length - from) },
      (_, at) => channels.reduce((sum, channel) => sum + channel[from + at]!, 0) / channels.length,
    );
    // The encoder writes its next result over this one.
    pieces.push(encoder.encode([mixed]).slice());
    await pause();
  }
  return new Uint8Array(await new Blob([...pieces, encoder.finalize().slice()]).arrayBuffer());
}

export async function prepareSound(source: MediaSource): Promise<Uint8Array> {
  const bytes = await readSource(source);
  // Decoding takes the bytes away.
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE)
    .decodeAudioData(bytes.slice().buffer)
    .catch(() => {
      throw new MediaRefusedError('Failed to load sound', 'media.noSound');
    });
  if (sound.duration > LONGEST_SECONDS) throw new MediaRefusedError(`${sound.duration} s`, 'media.tooLong');
  return isMP3(bytes) && bytes.length <= MAX_SOUND_SIZE ? bytes : encode(sound);
}
