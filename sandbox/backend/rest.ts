import type { Answer, Call } from "../service.ts";
import type { Account } from "./accounts.ts";
import { isAdmin, type Row, readRows, type Table, tables, writeRows } from "./tables.ts";

/** The tables as PostgREST serves them, with each user's rows kept to themselves. */
export function answerTable(folder: string, call: Call, account: Account | null): Answer {
  const name = call.path.replace("/rest/v1/", "");
  const table = Object.hasOwn(tables, name) && tables[name];
  if (!table) return refuse(404, "PGRST205", `Could not find the table 'public.${name}' in the schema cache`);
  const request: TableRequest = { folder, name, table, call, account, admin: isAdmin(folder, account) };
  try {
    if (call.method === "GET") return shaped(request, 200, select(request));
    if (call.method === "POST") return insert(request);
    if (call.method === "PATCH") return update(request);
    return refuse(405, "PGRST117", `Unsupported HTTP method: ${call.method}`);
  } catch (error) {
    if (error instanceof Refusal) return refuse(error.status, error.code, error.message);
    throw error;
  }
}

interface TableRequest {
  folder: string;
  name: string;
  table: Table;
  call: Call;
  account: Account | null;
  admin: boolean;
}

class Refusal extends Error {
  readonly status: number;
  readonly code: string;
  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export function refuse(status: number, code: string, message: string): Answer {
  return { status, body: { code, message, details: null, hint: null } };
}

function select({ folder, name, table, call, account, admin }: TableRequest): Row[] {
  const rows = readRows(folder, name)
    .filter((row) => table.mayRead(row, account, admin))
    .filter(filterOf(table, call.query));
  for (const order of call.query.get("order")?.split(",").reverse() ?? []) {
    const [column = "", direction] = order.split(".");
    checkColumn(table, column);
    const sign = direction === "desc" ? -1 : 1;
    rows.sort((one, other) => sign * compare(one[column], other[column]));
  }
  return rows.slice(0, Number(call.query.get("limit") ?? rows.length));
}

function insert(request: TableRequest): Answer {
  const { folder, name, table, call, account, admin } = request;
  const sent = [call.json()].flat() as Row[];
  const prefer = call.headers.prefer ?? "";
  const conflictColumns = call.query.get("on_conflict")?.split(",") ?? table.unique[0]!;
  const rows = readRows(folder, name);
  const written: Row[] = [];

  for (const values of sent) {
    for (const column of Object.keys(values)) checkColumn(table, column);
    const row = { ...table.columns(), ...values };
    const missing = table.required?.find((column) => row[column] === null);
    if (missing) {
      const message = `null value in column "${missing}" of relation "${name}" violates not-null constraint`;
      throw new Refusal(400, "23502", message);
    }
    if (!table.mayWrite(row, account, admin)) throw forbidden(name, account);

    const repeated = rows.findIndex((other) => agree(row, other, conflictColumns));
    if (repeated >= 0 && prefer.includes("resolution=ignore-duplicates")) continue;
    if (repeated >= 0 && prefer.includes("resolution=merge-duplicates")) {
      if (!table.mayWrite(rows[repeated]!, account, admin)) throw forbidden(name, account);
      rows[repeated] = { ...rows[repeated], ...values };
      written.push(rows[repeated]);
      continue;
    }
    const key = table.unique.find((columns) => rows.some((other) => agree(row, other, columns)));
    if (key) {
      const message = `duplicate key value violates unique constraint "${name}_${key.join("_")}_key"`;
      throw new Refusal(409, "23505", message);
    }
    rows.push(row);
    written.push(row);
  }
  writeRows(folder, name, rows);
  return wantsRows(call) ? shaped(request, 201, written) : { status: 201 };
}

function update(request: TableRequest): Answer {
  const { folder, name, table, call, account, admin } = request;
  const values = call.json() as Row;
  for (const column of Object.keys(values)) checkColumn(table, column);
  const isMeant = filterOf(table, call.query);
  const written: Row[] = [];
  const rows = readRows(folder, name).map((row) => {
    if (!table.mayRead(row, account, admin) || !table.mayWrite(row, account, admin) || !isMeant(row))
      return row;
    const changed = { ...row, ...values };
    if (!table.mayWrite(changed, account, admin)) throw forbidden(name, account);
    written.push(changed);
    return changed;
  });
  writeRows(folder, name, rows);
  return wantsRows(call) ? shaped(request, 200, written) : { status: 204 };
}

function wantsRows(call: Call): boolean {
  return call.headers.prefer?.includes("return=representation") ?? false;
}

/** The columns that were asked for, and one row alone where the caller wants it so. */
function shaped({ table, call }: TableRequest, status: number, rows: Row[]): Answer {
  const select = call.query.get("select") ?? "*";
  const columns = select === "*" ? Object.keys(table.columns()) : select.split(",");
  for (const column of columns) checkColumn(table, column);
  const found = rows.map((row) => Object.fromEntries(columns.map((column) => [column, row[column]])));
  if (!call.headers.accept?.includes("vnd.pgrst.object")) return { status, body: found };
  if (found.length === 1) return { status, body: found[0] };
  return {
    status: 406,
    body: {
      code: "PGRST116",
      message: "Cannot coerce the result to a single JSON object",
      details: `The result contains ${found.length} rows`,
      hint: null,
    },
  };
}

/** `id=eq.5`. Everything in the query that is not about the answer's form is a filter. */
function filterOf(table: Table, query: URLSearchParams): (row: Row) => boolean {
  const filters = [...query].filter(
    ([name]) => !["select", "order", "limit", "on_conflict", "columns"].includes(name),
  );
  const tests = filters.map(([column, condition]) => {
    checkColumn(table, column);
    const [, operator, value] = condition.match(/^(eq|is)\.(.*)$/s) ?? [];
    if (!operator) throw new Refusal(400, "PGRST100", `"failed to parse filter (${condition})"`);
    return (row: Row) => (operator === "eq" && row[column] === null ? false : String(row[column]) === value);
  });
  return (row) => tests.every((test) => test(row));
}

function checkColumn(table: Table, column: string): void {
  if (!Object.hasOwn(table.columns(), column))
    throw new Refusal(400, "42703", `column "${column}" does not exist`);
}

function agree(one: Row, other: Row, columns: string[]): boolean {
  return columns.every((column) => one[column] === other[column]);
}

function compare(one: unknown, other: unknown): number {
  if (typeof one === "number" && typeof other === "number") return one - other;
  return String(one) < String(other) ? -1 : String(one) > String(other) ? 1 : 0;
}

function forbidden(name: string, account: Account | null): Refusal {
  const message = `new row violates row-level security policy for table "${name}"`;
  return new Refusal(account ? 403 : 401, "42501", message);
}
