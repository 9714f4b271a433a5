// Loaded before a studio, it has `services.test` lie at the far end of a slow line: it is on this machine, but also has an
// address where nobody is, and each call stands still for a while before anything is heard of it.
import dns from "node:dns";
import net from "node:net";

const { lookup } = dns;
const addresses = [
  { address: "127.0.0.1", family: 4 },
  { address: "::1", family: 6 },
];
dns.lookup = ((host: string, options: dns.LookupAllOptions, tell: (...answer: unknown[]) => void) =>
  host === "services.test" ? tell(null, addresses) : lookup(host, options, tell)) as typeof dns.lookup;

const standStill = () => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300);
const { connect } = net.Socket.prototype;
net.Socket.prototype.connect = function (this: net.Socket, ...where: unknown[]) {
  this.on("connectionAttempt", () => process.nextTick(standStill));
  return Reflect.apply(connect, this, where);
};
