/** A choice of a catalog, told to the models by its name and its traits. Films keep its id. */
export interface StyleEntry {
  id: string;
  name: string;
  description: string;
}

/** How a certain film or series looks, under a nickname. */
export interface KnownLook {
  id: string;
  label: string;
  /** A hint at what it was, and its years. */
  subtitle: string;
  description: string;
}
