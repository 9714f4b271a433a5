import { provePaidOnce } from "./paid-once.ts";

await provePaidOnce("create");
