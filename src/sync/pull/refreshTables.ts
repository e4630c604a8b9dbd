export async function refreshTables(): Promise<void> {}
