export async function moveOrders(_from: string, _to: string): Promise<void> {}
