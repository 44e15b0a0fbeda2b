/** Tells from the microphone's samples how loud it is, and when the speaker has finished. */
export interface VoiceMeter {
  /** 0 to 1; rises at once and falls slowly. */
  level: number;
  hasSpeech: boolean;
  /** Since the last word. */
  silenceMs: number;
}

export interface VoiceState extends VoiceMeter {
  startedAt: number;
  lastSpeechAt: number;
  /** The recording ends by itself here. */
  isOver: boolean;
}

const SILENCE_THRESHOLD = 0.015;
const SILENCE_LIMIT_MS = 2000;
const GRACE_MS = 8000;
const DECAY = 0.85;
const GAIN = 6;

export const startVoice = (now: number): VoiceState => ({
  level: 0,
  hasSpeech: false,
  silenceMs: 0,
  startedAt: now,
  lastSpeechAt: now,
  isOver: false,
});

/** `samples` are bytes around 128. */
export function hearFrame(state: VoiceState, samples: Uint8Array, now: number): VoiceState {
  const power = samples.reduce((sum, sample) => sum + ((sample - 128) / 128) ** 2, 0) / (samples.length || 1);
  const rms = Math.sqrt(power);
  const level = Math.max(Math.min(1, rms * GAIN), state.level * DECAY);
  if (rms > SILENCE_THRESHOLD) return { ...state, level, hasSpeech: true, silenceMs: 0, lastSpeechAt: now };
  if (!state.hasSpeech) return { ...state, level, isOver: now - state.startedAt > GRACE_MS };
  const silenceMs = now - state.lastSpeechAt;
  return { ...state, level, silenceMs, isOver: silenceMs > SILENCE_LIMIT_MS };
}
