/**
 * The tables of the local database. There is no version number: all statements run at every start,
 * except those that begin by adding a column that exists. Only add statements at the end of a list,
 * and never change one, because tablets have database files of all ages.
 */

import { OPEN_SALE_CONDITION } from "./openSales";

const VOID_TRAIL = `CREATE TABLE IF NOT EXISTS tr_voidtrail (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    branchId TEXT,
    grandTotal REAL DEFAULT 0,
    discount REAL DEFAULT 0,
    service REAL DEFAULT 0,
    feeQEL REAL DEFAULT 0,
    packaging REAL DEFAULT 0,
    tip REAL DEFAULT 0,
    ongkir REAL DEFAULT 0,
    reasonId TEXT,
    reasonNote TEXT,
    userId TEXT,
    voidDate TEXT,
    syncDate TEXT
  )`;

const SALES_HEAD = `CREATE TABLE IF NOT EXISTS tr_saleshead (
    salesNum TEXT PRIMARY KEY,
    client_id TEXT,
    branchId TEXT,
    terminalId TEXT,
    userId TEXT,
    shiftId TEXT,
    salesDate TEXT,
    salesMode TEXT,
    tableNo TEXT,
    customerName TEXT,
    subtotal REAL DEFAULT 0,
    discount REAL DEFAULT 0,
    discountName TEXT,
    tax REAL DEFAULT 0,
    serviceCharge REAL DEFAULT 0,
    tip REAL DEFAULT 0,
    voucherAmount REAL DEFAULT 0,
    voucherCode TEXT,
    promotionVoucherCode TEXT,
    platformFee REAL DEFAULT 0,
    rounding REAL DEFAULT 0,
    grandTotal REAL DEFAULT 0,
    paidAmount REAL DEFAULT 0,
    changeAmount REAL DEFAULT 0,
    paymentMethod TEXT,
    paymentType TEXT,
    memberId TEXT,
    customerId INTEGER,
    ongkir REAL DEFAULT 0,
    packaging REAL DEFAULT 0,
    status TEXT DEFAULT 'open',
    note TEXT,
    queueNumber TEXT,
    refNum TEXT,
    externalId TEXT,
    onlineOrderId TEXT,
    cashierName TEXT,
    createdAt TEXT,
    updatedAt TEXT,
    syncDate TEXT,
    printedCount INTEGER DEFAULT 0
  )`;

/** The statements that create the tables. If one of them fails, the database can't be opened. */
export const SCHEMA_STATEMENTS: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS ms_setting (
    key1 TEXT NOT NULL,
    key2 TEXT NOT NULL,
    value1 TEXT,
    value2 TEXT,
    syncDate TEXT,
    PRIMARY KEY (key1, key2)
  )`,
  `CREATE TABLE IF NOT EXISTS ms_posuser (
    id TEXT PRIMARY KEY,
    username TEXT,
    pinHash TEXT,
    password TEXT,
    authKey TEXT,
    branchId TEXT,
    role TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_terminalsetting (
    terminalId TEXT NOT NULL,
    settingKey TEXT NOT NULL,
    settingValue TEXT,
    flag INTEGER DEFAULT 0,
    syncDate TEXT,
    PRIMARY KEY (terminalId, settingKey)
  )`,
  `CREATE TABLE IF NOT EXISTS ms_station (
    id TEXT PRIMARY KEY,
    stationName TEXT,
    printerName TEXT,
    printerPort TEXT,
    connection TEXT,
    printerType TEXT,
    printerMode TEXT,
    charPerLine INTEGER DEFAULT 32,
    localIdentifier TEXT,
    flagDefault INTEGER DEFAULT 0,
    flagActive INTEGER DEFAULT 1,
    flagAutocut INTEGER DEFAULT 1,
    flagOpenCashdrawer INTEGER DEFAULT 0,
    syncDate TEXT
  )`,
  SALES_HEAD,
  `CREATE TABLE IF NOT EXISTS tr_salesmenu (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    menuId TEXT,
    menuName TEXT,
    qty REAL DEFAULT 0,
    price REAL DEFAULT 0,
    discount REAL DEFAULT 0,
    subtotal REAL DEFAULT 0,
    note TEXT,
    stationId TEXT,
    status TEXT,
    promotionVoucherCode TEXT,
    syncDate TEXT,
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_salesmenuextra (
    id TEXT PRIMARY KEY,
    salesMenuId TEXT,
    salesNum TEXT,
    client_id TEXT,
    extraId TEXT,
    extraName TEXT,
    qty REAL DEFAULT 0,
    price REAL DEFAULT 0,
    subtotal REAL DEFAULT 0,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_salespayment (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    paymentMethod TEXT,
    paymentType TEXT,
    amount REAL DEFAULT 0,
    tendered REAL DEFAULT 0,
    changeAmount REAL DEFAULT 0,
    refNo TEXT,
    edcBatch TEXT,
    syncDate TEXT,
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_salesvoucherusage (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    voucherCode TEXT,
    voucherAmount REAL DEFAULT 0,
    status TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_salesinfo (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    infoKey TEXT,
    infoValue TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_platformfee (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    platform TEXT,
    feeAmount REAL DEFAULT 0,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_cancelmenu (
    id TEXT PRIMARY KEY,
    salesNum TEXT,
    client_id TEXT,
    menuId TEXT,
    menuName TEXT,
    qty REAL DEFAULT 0,
    reasonId TEXT,
    reasonNote TEXT,
    userId TEXT,
    cancelDate TEXT,
    syncDate TEXT
  )`,
  VOID_TRAIL,
  `CREATE TABLE IF NOT EXISTS tr_shiftlog (
    id TEXT PRIMARY KEY,
    branchId TEXT,
    terminalId TEXT,
    userId TEXT,
    shiftName TEXT,
    clockIn TEXT,
    clockOut TEXT,
    cashInDrawer REAL DEFAULT 0,
    totalSales REAL DEFAULT 0,
    cashActual REAL DEFAULT 0,
    cashDiff REAL DEFAULT 0,
    cashierName TEXT,
    cashSessionId TEXT,
    status TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_shiftlogdetail (
    id TEXT PRIMARY KEY,
    shiftId TEXT,
    paymentMethod TEXT,
    totalAmount REAL DEFAULT 0,
    totalTrx INTEGER DEFAULT 0,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_memberdeposit (
    id TEXT PRIMARY KEY,
    memberId TEXT,
    branchId TEXT,
    trxType TEXT,
    amount REAL DEFAULT 0,
    balanceAfter REAL DEFAULT 0,
    userId TEXT,
    trxDate TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_branchexpense (
    id TEXT PRIMARY KEY,
    branchId TEXT,
    coaId TEXT,
    coaName TEXT,
    amount REAL DEFAULT 0,
    note TEXT,
    userId TEXT,
    expenseDate TEXT,
    photoPath TEXT,
    syncDate TEXT,
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_branchexpensedocument (
    id TEXT PRIMARY KEY,
    expenseId TEXT,
    docPath TEXT,
    docType TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_sync (
    syncType TEXT PRIMARY KEY,
    pushDateTime TEXT,
    pullDateTime TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_kvoprocessqueue (
    id TEXT PRIMARY KEY,
    orderID TEXT,
    serverID TEXT,
    tableName TEXT,
    op TEXT,
    payload TEXT,
    status TEXT DEFAULT 'antre',
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_transactionlogapi (
    id TEXT PRIMARY KEY,
    url TEXT,
    method TEXT,
    reqBody TEXT,
    resCode INTEGER DEFAULT 0,
    resBody TEXT,
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_branchmenu (
    branchId TEXT NOT NULL,
    menuId TEXT NOT NULL,
    stationId TEXT,
    qty REAL DEFAULT 0,
    flagSoldOut INTEGER DEFAULT 0,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT,
    PRIMARY KEY (branchId, menuId)
  )`,
  `CREATE TABLE IF NOT EXISTS ms_menu (
    id TEXT PRIMARY KEY,
    menuName TEXT,
    categoryId TEXT,
    price REAL DEFAULT 0,
    imageUrl TEXT,
    stationId TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_category (
    id TEXT PRIMARY KEY,
    categoryName TEXT,
    sortOrder INTEGER DEFAULT 0,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_table (
    id TEXT PRIMARY KEY,
    tableNo TEXT,
    sectionId TEXT,
    capacity INTEGER DEFAULT 0,
    status TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_paymentmethod (
    id TEXT PRIMARY KEY,
    methodName TEXT,
    methodType TEXT,
    flagActive INTEGER DEFAULT 1,
    sortOrder INTEGER DEFAULT 0,
    voucherCategoryID TEXT,
    voucherSourceID TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_member (
    id TEXT PRIMARY KEY,
    memberName TEXT,
    phone TEXT,
    email TEXT,
    depositBalance REAL DEFAULT 0,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_voucher (
    id TEXT PRIMARY KEY,
    voucherCode TEXT,
    voucherName TEXT,
    amount REAL DEFAULT 0,
    quota INTEGER DEFAULT 0,
    validFrom TEXT,
    validTo TEXT,
    status TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_notes (
    id TEXT PRIMARY KEY,
    noteName TEXT,
    categoryId TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_notescategory (
    id TEXT PRIMARY KEY,
    categoryName TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_posuseraccess (
    userId TEXT NOT NULL,
    accessKey TEXT NOT NULL,
    flagAllow INTEGER DEFAULT 1,
    syncDate TEXT,
    PRIMARY KEY (userId, accessKey)
  )`,
  `CREATE TABLE IF NOT EXISTS ms_posuserrole (
    id TEXT PRIMARY KEY,
    roleName TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_cashmethod (
    id TEXT PRIMARY KEY,
    methodName TEXT,
    flagActive INTEGER DEFAULT 1,
    sortOrder INTEGER DEFAULT 0,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_membertransactionlog (
    id TEXT PRIMARY KEY,
    memberId TEXT,
    trxType TEXT,
    amount REAL DEFAULT 0,
    balanceAfter REAL DEFAULT 0,
    userId TEXT,
    trxDate TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_kitchenticket (
    id TEXT PRIMARY KEY,
    ticketNo TEXT,
    salesNum TEXT,
    client_id TEXT,
    status TEXT,
    createdAt TEXT,
    updatedAt TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_promotion (
    id TEXT PRIMARY KEY,
    promoCode TEXT,
    promoName TEXT,
    promoType TEXT,
    value REAL DEFAULT 0,
    maxAmount REAL DEFAULT 0,
    minSpend REAL DEFAULT 0,
    validFrom TEXT,
    validTo TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_coa (
    id TEXT PRIMARY KEY,
    coaName TEXT,
    coaType TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS ms_menuonline (
    menuId TEXT PRIMARY KEY,
    menuName TEXT,
    price REAL DEFAULT 0,
    stock REAL DEFAULT 0,
    gofoodId TEXT,
    grabId TEXT,
    flagActive INTEGER DEFAULT 1,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_applog (
    id TEXT PRIMARY KEY,
    level TEXT,
    tag TEXT,
    message TEXT,
    detail TEXT,
    time TEXT,
    createdAt TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_draftorder (
    id TEXT PRIMARY KEY,
    payload TEXT NOT NULL,
    createdAt TEXT,
    updatedAt TEXT,
    syncDate TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS tr_sales_seq (
    terminalCode TEXT NOT NULL,
    ymd TEXT NOT NULL,
    lastN INTEGER DEFAULT 0,
    deviceTag TEXT NOT NULL DEFAULT '',
    PRIMARY KEY (terminalCode, ymd)
  )`,
  `CREATE TABLE IF NOT EXISTS tr_printqueue (
    id TEXT PRIMARY KEY,
    payload TEXT,
    target TEXT,
    status TEXT DEFAULT 'antre',
    createdAt TEXT
  )`,
];

/**
 * The steps that add columns to existing tables, and convert data of older app versions. A new
 * database needs them too, because some columns are only added here. If the app ends during a step,
 * the next start runs the whole step again. A failure is only logged.
 */
export const MIGRATION_STATEMENTS = [
  "ALTER TABLE tr_saleshead ADD COLUMN ongkir REAL DEFAULT 0",
  "ALTER TABLE tr_saleshead ADD COLUMN packaging REAL DEFAULT 0",
  "ALTER TABLE tr_salesvoucherusage ADD COLUMN voucherAmount REAL DEFAULT 0",
  "ALTER TABLE tr_shiftlog ADD COLUMN cashActual REAL DEFAULT 0",
  "ALTER TABLE tr_shiftlog ADD COLUMN cashDiff REAL DEFAULT 0",
  "ALTER TABLE tr_shiftlog ADD COLUMN cashierName TEXT",
  "ALTER TABLE tr_saleshead ADD COLUMN promotionVoucherCode TEXT",
  "ALTER TABLE tr_salesmenu ADD COLUMN promotionVoucherCode TEXT",
  "ALTER TABLE ms_paymentmethod ADD COLUMN voucherCategoryID TEXT",
  "ALTER TABLE ms_paymentmethod ADD COLUMN voucherSourceID TEXT",
  "ALTER TABLE ms_station ADD COLUMN flagAutocut INTEGER DEFAULT 1",
  "ALTER TABLE tr_saleshead ADD COLUMN shiftId TEXT",
  "ALTER TABLE tr_saleshead ADD COLUMN tip REAL DEFAULT 0",
  "ALTER TABLE tr_saleshead ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_salesmenu ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_salesmenuextra ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_salespayment ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_salesvoucherusage ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_salesinfo ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_platformfee ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_cancelmenu ADD COLUMN client_id TEXT",
  "ALTER TABLE tr_kitchenticket ADD COLUMN client_id TEXT",
  "UPDATE tr_saleshead SET client_id = salesNum WHERE client_id IS NULL",
  "ALTER TABLE tr_saleshead ADD COLUMN customerId INTEGER",
  "ALTER TABLE tr_sales_seq ADD COLUMN deviceTag TEXT NOT NULL DEFAULT ''",
  "ALTER TABLE ms_member ADD COLUMN email TEXT",
  VOID_TRAIL,
  "ALTER TABLE tr_saleshead ADD COLUMN owedOrder TEXT",
  "ALTER TABLE tr_saleshead ADD COLUMN owedSettlement TEXT",
  // The backend's id of the shift's cash session.
  "ALTER TABLE tr_shiftlog ADD COLUMN cashSessionId TEXT",
  "ALTER TABLE tr_kvoprocessqueue ADD COLUMN triedAt TEXT",
  // The ticket as the backend last sent it, as JSON. The dishes are left out if this device made
  // the ticket itself. NULL if the backend hasn't sent it.
  "ALTER TABLE tr_kitchenticket ADD COLUMN pushed TEXT",
  // The shift that was open when the money was taken, spent or given back. NULL if no shift was
  // open, and in rows of older app versions. "-" for a refund by another till.
  "ALTER TABLE tr_salespayment ADD COLUMN shiftId TEXT",
  "ALTER TABLE tr_branchexpense ADD COLUMN shiftId TEXT",
  "ALTER TABLE tr_memberdeposit ADD COLUMN shiftId TEXT",
  "ALTER TABLE tr_memberdeposit ADD COLUMN paymentMethod TEXT",
  // 0: the user no longer works for the merchant, and only their name is still used. All users are
  // pulled once more, to find those who left before this column existed.
  `ALTER TABLE ms_posuser ADD COLUMN flagActive INTEGER DEFAULT 1;
   UPDATE tr_sync SET pullDateTime = '' WHERE syncType = 'user'`,
  // Tables that are merged with each other have the same text here.
  "ALTER TABLE ms_table ADD COLUMN joined TEXT",
  // Older app versions stored data for the backend in the sale's own row. These statements move
  // them to the queue.
  `INSERT OR IGNORE INTO tr_kvoprocessqueue (id, op, payload, status, createdAt)
     SELECT 'order-' || json_extract(owedOrder, '$.client_id'), 'order', owedOrder, 'titip', createdAt
     FROM tr_saleshead
     WHERE (owedOrder IS NOT NULL OR owedSettlement IS NOT NULL) AND json_valid(owedOrder);
   INSERT OR IGNORE INTO tr_kvoprocessqueue (id, op, payload, status, createdAt)
     SELECT 'pos-settle-group-' || salesNum, 'other', owedSettlement, 'titip', createdAt
     FROM tr_saleshead
     WHERE (owedOrder IS NOT NULL OR owedSettlement IS NOT NULL) AND json_valid(owedSettlement);
   UPDATE tr_saleshead SET owedOrder = NULL, owedSettlement = NULL
     WHERE owedOrder IS NOT NULL OR owedSettlement IS NOT NULL`,
  // The table's state in the backend, as far as this device knows; NULL if unknown. The column
  // `status` has the table's state on this device.
  "ALTER TABLE ms_table ADD COLUMN statusThere TEXT",
  // 1: staff have set the dish's sold-out mark (`flagSoldOut`) on this device. Unsent marks from
  // before this column existed get 1 too, although a sale may have set them.
  `ALTER TABLE ms_branchmenu ADD COLUMN soldOutHere INTEGER DEFAULT 0;
   UPDATE ms_branchmenu SET soldOutHere = 1 WHERE flagSoldOut = 1 AND syncDate IS NULL`,
  // The kitchen ticket of a dish that was moved from another sale, or added to its sale later. NULL
  // for all other dishes: they are on the sale's own ticket.
  "ALTER TABLE tr_salesmenu ADD COLUMN ticketId TEXT",
  // The payment method that the backend has for a sale, as far as this device knows; NULL if it was
  // never corrected. A sale that was changed before this column existed may have been corrected, so
  // it gets an empty text. The next method from the backend is then only stored here, and doesn't
  // change the sale.
  `ALTER TABLE tr_saleshead ADD COLUMN methodThere TEXT;
   UPDATE tr_saleshead SET methodThere = '' WHERE updatedAt <> createdAt`,
  // 1: the stock was counted on this device. `countedQty` has replaced this column.
  "ALTER TABLE ms_branchmenu ADD COLUMN countedHere INTEGER DEFAULT 0",
  // The stock that staff have counted on this device, less what was sold since. Pulls don't change
  // it. NULL if nobody has counted, or once the count was sent to the backend.
  "ALTER TABLE ms_branchmenu ADD COLUMN countedQty REAL",
  `ALTER TABLE ms_branchmenu ADD COLUMN countedAt TEXT;
   UPDATE ms_branchmenu SET countedQty = qty, countedAt = strftime('%Y-%m-%dT%H:%M:%fZ')
   WHERE countedHere = 1`,
] as const;

type CreatedColumn<Table> = Table extends `${string}\n    ${infer Column} ${infer Rest}`
  ? Column | CreatedColumn<Rest>
  : never;
type AddedColumn<
  Statement,
  Table extends string,
> = Statement extends `ALTER TABLE ${Table} ADD COLUMN ${infer Column} ${string}` ? Column : never;
type MigrationStatement = (typeof MIGRATION_STATEMENTS)[number];

/**
 * All columns of the table `tr_saleshead`. Code that lists the columns uses this type, so that the
 * compiler finds missing ones.
 */
export type SaleColumn =
  CreatedColumn<typeof SALES_HEAD> | AddedColumn<MigrationStatement, "tr_saleshead">;
export type VoidTrailColumn =
  CreatedColumn<typeof VOID_TRAIL> | AddedColumn<MigrationStatement, "tr_voidtrail">;

/**
 * The tables in which a sale is stored. It has rows in some or all of them. Its voids are recorded
 * in other tables.
 */
export const SALE_TABLES = [
  "tr_saleshead",
  "tr_salesmenu",
  "tr_salesmenuextra",
  "tr_salespayment",
  "tr_salesvoucherusage",
  "tr_salesinfo",
  "tr_platformfee",
  "tr_kitchenticket",
] as const;

/**
 * The indexes that keep frequent queries fast, even after years. If two old sales have the same
 * client id, the unique index can't be built. The app works without it, and never deletes sales to
 * build it.
 */
export const INDEX_STATEMENTS: readonly string[] = [
  "CREATE INDEX IF NOT EXISTS idx_saleshead_client ON tr_saleshead(client_id)",
  "CREATE UNIQUE INDEX IF NOT EXISTS idx_saleshead_client_unique ON tr_saleshead(client_id)",
  `CREATE INDEX IF NOT EXISTS idx_saleshead_owed ON tr_saleshead(salesNum)
   WHERE owedOrder IS NOT NULL OR owedSettlement IS NOT NULL`,
  "CREATE INDEX IF NOT EXISTS idx_salesmenu_sale ON tr_salesmenu(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_salesmenuextra_line ON tr_salesmenuextra(salesMenuId)",
  "CREATE INDEX IF NOT EXISTS idx_salespayment_sale ON tr_salespayment(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_salesvoucherusage_sale ON tr_salesvoucherusage(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_salesinfo_sale ON tr_salesinfo(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_platformfee_sale ON tr_platformfee(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_kitchenticket_sale ON tr_kitchenticket(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_salesmenuextra_sale ON tr_salesmenuextra(salesNum)",
  "CREATE INDEX IF NOT EXISTS idx_saleshead_date ON tr_saleshead(salesDate)",
  "CREATE INDEX IF NOT EXISTS idx_saleshead_open ON tr_saleshead(salesNum) WHERE status = 'open'",
  "CREATE INDEX IF NOT EXISTS idx_salespayment_created ON tr_salespayment(createdAt)",
  `CREATE INDEX IF NOT EXISTS idx_saleshead_unpaid ON tr_saleshead(salesDate)
   WHERE ${OPEN_SALE_CONDITION}`,
  "CREATE INDEX IF NOT EXISTS idx_kitchenticket_state ON tr_kitchenticket(status, createdAt)",
  "CREATE INDEX IF NOT EXISTS idx_salespayment_shift ON tr_salespayment(shiftId, createdAt)",
  "CREATE INDEX IF NOT EXISTS idx_saleshead_member ON tr_saleshead(memberId, salesDate)",
  `CREATE INDEX IF NOT EXISTS idx_saleshead_order ON tr_saleshead(onlineOrderId)
   WHERE onlineOrderId IS NOT NULL`,
  ...SALE_TABLES.map(
    (table) =>
      `CREATE INDEX IF NOT EXISTS idx_${table.slice(3)}_unsent ON ${table}(salesNum) WHERE syncDate IS NULL`,
  ),
];
