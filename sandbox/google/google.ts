import type { Service } from "../service.ts";

export const google: Service = () => ({ status: 501, body: { message: "Not built yet." } });
