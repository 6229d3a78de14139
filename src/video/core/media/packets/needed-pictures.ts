/** Pictures on which no other leans can be left out unseen: about half of what most cameras and programs write. */
import type { VideoPackets } from './packets';

/** The types of the parts that hold a picture. */
const LAST_PICTURE_TYPE = 5;

/** Of H.264, whose parts each begin with their length. */
function isNeeded(data: Uint8Array, lengthBytes: number): boolean {
  for (let at = 0; at + lengthBytes < data.length; ) {
    let length = 0;
    for (let i = 0; i < lengthBytes; i++) length = length * 256 + data[at + i]!;
    const header = data[at + lengthBytes]!;
    const type = header & 31;
    if (type > 0 && type <= LAST_PICTURE_TYPE) return (header & 0x60) !== 0;
    at += lengthBytes + length;
  }
  return true;
}

/** The same video, where it tells of it without those that nobody needs and that end before `until`. */
export function neededPictures(packets: VideoPackets, until = Infinity): VideoPackets {
  const { codec, description } = packets.config;
  if (!codec.startsWith('avc') || !description) return packets;
  const bytes = ArrayBuffer.isView(description)
    ? new Uint8Array(description.buffer, description.byteOffset, description.byteLength)
    : new Uint8Array(description);
  const lengthBytes = (bytes[4]! & 3) + 1;
  return {
    ...packets,
    async *from(t) {
      for await (const packet of packets.from(t)) {
        if (packet.time + packet.duration >= until || isNeeded(packet.data, lengthBytes)) yield packet;
      }
    },
  };
}
