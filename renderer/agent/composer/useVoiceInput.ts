/*
 * Records the user's voice and has the agent service turn it into text. `start` asks for the
 * microphone and hands it to `record`, which measures the sound every 50 ms and calls back when
 * the recorder has stopped; audio that is kept then goes to `transcribe`. `recording` is set while
 * a recorder runs. `request` holds one abort controller for the whole way, from the permission
 * prompt to the transcription, so that its signal tells late answers to change nothing.
 */
import { useEffect, useRef, useState } from 'react';
import { agentApi } from '../../services/agent';
import { hearFrame, startVoice, type VoiceMeter } from './voiceMeter';

const FRAME_MS = 50;
const SILENT: VoiceMeter = { level: 0, hasSpeech: false, silenceMs: 0 };

interface VoiceInputOptions {
  language?: string;
  onText(text: string): void;
  onError(error: unknown): void;
}

type VoiceStatus = 'idle' | 'recording' | 'transcribing';

interface Recording {
  /** Ends it; the microphone is free afterwards. */
  finish(isKept: boolean): void;
}

/** Writes down what the user says. A recording ends by itself when the speaker has finished, or says nothing at all. */
export function useVoiceInput({ language, onText, onError }: VoiceInputOptions) {
  const [status, setStatus] = useState<VoiceStatus>('idle');
  const [meter, setMeter] = useState(SILENT);
  const recording = useRef<Recording>(undefined);
  const request = useRef<AbortController>(undefined);

  // `finish(false)` drops the audio. The recorder's stop event comes after the abort below it, so
  // the callback finds the signal aborted and leaves the status alone.
  useEffect(
    () => () => {
      recording.current?.finish(false);
      request.current?.abort();
    },
    [],
  );

  async function transcribe(audio: Blob, { signal }: AbortController) {
    setStatus('transcribing');
    try {
      const text = await agentApi.transcribeAudio(audio, { language, signal });
      // An empty text isn't passed on, but the status still goes back to idle.
      if (!signal.aborted && text) onText(text);
    } catch (error) {
      if (!signal.aborted) onError(error);
    }
    if (!signal.aborted) setStatus('idle');
  }

  async function start() {
    if (status !== 'idle') return;
    const current = new AbortController();
    request.current = current;
    setMeter(SILENT);
    setStatus('recording');
    let microphone: MediaStream | undefined;
    try {
      microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
      // The user may allow the microphone after `stop` or after the view has gone. Without this
      // the tracks would stay live with nobody to end them.
      if (current.signal.aborted) return stopTracks(microphone);
      recording.current = record(microphone, setMeter, (audio) => {
        recording.current = undefined;
        if (audio) void transcribe(audio, current);
        else if (!current.signal.aborted) setStatus('idle');
      });
    } catch (error) {
      // Reached with a microphone when `record` throws, for example because no recorder can be
      // made for it.
      if (microphone) stopTracks(microphone);
      if (current.signal.aborted) return;
      setStatus('idle');
      onError(error);
    }
  }

  return {
    status,
    ...meter,
    start: () => void start(),
    /** Ends the recording and writes it down. */
    stop() {
      // The status isn't set here: the recorder's stop event moves it on to transcribing.
      if (recording.current) return recording.current.finish(true);
      request.current?.abort(); // the user has not let it begin yet
      setStatus('idle');
    },
  };
}

function stopTracks(microphone: MediaStream): void {
  for (const track of microphone.getTracks()) track.stop();
}

/** `onEnd` gets the recording, or nothing when there is nothing to write down. */
function record(
  microphone: MediaStream,
  onMeter: (meter: VoiceMeter) => void,
  onEnd: (audio: Blob | undefined) => void,
): Recording {
  const recorder = new MediaRecorder(microphone);
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(microphone).connect(analyser);
  const samples = new Uint8Array(analyser.frequencyBinCount);
  const pieces: Blob[] = [];
  let voice = startVoice(Date.now());
  let isKept = true;

  const listen = setInterval(() => {
    analyser.getByteTimeDomainData(samples);
    voice = hearFrame(voice, samples, Date.now());
    onMeter(voice);
    if (voice.isOver) finish(true);
  }, FRAME_MS);

  function finish(keeps: boolean) {
    // The first call decides. `stop()` makes the state inactive at once, so a later `finish` can't
    // change `isKept`.
    if (recorder.state === 'inactive') return;
    isKept = keeps;
    recorder.stop();
  }

  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data));
  // It also stops by itself, when the microphone is unplugged.
  recorder.addEventListener('stop', () => {
    clearInterval(listen);
    stopTracks(microphone);
    void context.close();
    onEnd(isKept ? new Blob(pieces, { type: recorder.mimeType }) : undefined);
  });
  // Started without a time slice, the recorder delivers its data before the stop event, so
  // `pieces` is complete when the Blob is built.
  recorder.start();
  return { finish };
}
