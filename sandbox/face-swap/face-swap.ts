import type { Service } from "../service.ts";

export const faceSwap: Service = () => ({ status: 501, body: { message: "Not built yet." } });
