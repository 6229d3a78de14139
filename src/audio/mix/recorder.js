// Runs on the audio thread: stamps each block of the microphone with its frame of the audio clock. That clock can stand
// still for some blocks while the page changes the graph, though the sound goes on: so blocks are counted too.
// Any message ends it: nothing else would, also when nothing is connected to it any more.
// @ts-nocheck The thread's own names are unknown to the page's types.
registerProcessor(
  'wz-rec',
  class extends AudioWorkletProcessor {
    next = 0;
    isWanted = true;
    constructor() {
      super();
      this.port.onmessage = () => {
        this.isWanted = false;
      };
    }
    process([input]) {
      const f = Math.max(currentFrame, this.next);
      this.next = f + 128;
      if (input.length > 0) this.port.postMessage({ f, ch: input.map((channel) => channel.slice()) });
      return this.isWanted;
    }
  },
);
