import { type Frame, packFrame, unpackFrame } from "../common/wire.ts";

/** The window's end of the one socket to the main process. */
export interface Connection {
  /** Sends a request; the promise rejects with the message of what the handler threw. */
  ask(channel: string, argument?: unknown, about?: unknown): Promise<unknown>;
  /** Sends a message that nobody answers. */
  tell(channel: string, argument?: unknown): void;
  /** Listens to one pushed channel until the answer is called. */
  listen(channel: string, listener: (payload: unknown) => void): () => void;
}

/** What a socket must do here; the browser's own does. */
export interface Socket {
  binaryType: string;
  readonly readyState: number;
  send(data: Uint8Array<ArrayBuffer>): void;
  addEventListener(type: "open" | "close", listener: () => void): void;
  addEventListener(type: "message", listener: (event: { data: ArrayBuffer }) => void): void;
}

const open = 1;

/** Frames sent before the socket is open wait for it. */
export function connect(socket: Socket): Connection {
  socket.binaryType = "arraybuffer";
  const waiting: Uint8Array<ArrayBuffer>[] = [];
  const asked = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  let lastId = 0;
  let hasEnded = false;

  socket.addEventListener("open", () => {
    for (const bytes of waiting.splice(0)) socket.send(bytes);
  });
  socket.addEventListener("close", () => {
    hasEnded = true;
    for (const { reject } of asked.values()) reject(new Error("The studio has ended."));
    asked.clear();
  });
  socket.addEventListener("message", ({ data }) => receive(unpackFrame(new Uint8Array(data))));

  function send(frame: Frame): void {
    const bytes = packFrame(frame);
    if (socket.readyState === open) socket.send(bytes);
    else waiting.push(bytes);
  }

  function receive(frame: Frame): void {
    if (frame.kind === "push") {
      for (const listener of [...(listeners.get(frame.channel) ?? [])]) callSafely(listener, frame.payload);
    } else if (frame.kind === "reply" || frame.kind === "rejection") {
      const caller = asked.get(frame.id);
      asked.delete(frame.id);
      if (frame.kind === "reply") caller?.resolve(frame.value);
      else caller?.reject(new Error(frame.message));
    }
  }

  return {
    ask(channel, argument, about) {
      if (hasEnded) return Promise.reject(new Error("The studio has ended."));
      const id = ++lastId;
      return new Promise((resolve, reject) => {
        asked.set(id, { resolve, reject });
        try {
          send({ kind: "request", id, channel, argument, about });
        } catch (error) {
          asked.delete(id);
          reject(error instanceof Error ? error : new Error(String(error)));
        }
      });
    },
    tell(channel, argument) {
      send({ kind: "message", channel, argument });
    },
    listen(channel, listener) {
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel.add(listener));
      return () => ofChannel.delete(listener);
    },
  };
}

/** One listener that fails must not keep an event from the others. */
function callSafely(listener: (payload: unknown) => void, payload: unknown): void {
  try {
    listener(payload);
  } catch (error) {
    console.error("[bridge]", error);
  }
}
