import type { Service } from "../service.ts";

export const modelHost: Service = () => ({ status: 501, body: { message: "Not built yet." } });
