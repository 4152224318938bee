// Positions of invented accounts, written as each broker writes them.

const SCHWAB_HEADING =
  '"Symbol","Description","Qty (Quantity)","Price","Price Chng $ (Price Change $)","Mkt Val (Market Value)","Cost Basis","Gain $ (Gain/Loss $)"';

export const SCHWAB_FILE = `"Positions for account Individual ...403 as of 12:33 PM ET, 2025/05/04"

${SCHWAB_HEADING}
"ABCD","EXAMPLE FUND","100","$78.97","$0.10","$7,897.00","$6,000.00","$1,897.00"
"EFGH","FUND WITHOUT A PRICE","1","--","--","--","N/A","--"
"Cash & Cash Investments","--","--","--","--","$103.00","--","--"
"Account Total","","--","--","--","$8,000.00","$6,000.00","$1,897.00"
`;

export const SCHWAB_FILE_OF_ALL_ACCOUNTS = `"Positions for All-Accounts as of 09:01 AM ET, 2025/05/04"

"Individual ...123"
${SCHWAB_HEADING}
"ABCD","EXAMPLE FUND","100","$78.97","$0.10","$7,897.00","$6,000.00","$1,897.00"
"Account Total","","--","--","--","$7,897.00","$6,000.00","$1,897.00"

"Roth IRA ...456"
${SCHWAB_HEADING}
"EFGH","OTHER FUND","10","$50","$0","$500.00","N/A","--"
"Cash & Cash Investments","--","--","--","--","$25.50","--","--"
"Account Total","","--","--","--","$525.50","--","--"
`;

/**
 * The rows of this file have a comma more than its heading. The 401(k) has a row for all that
 * BrokerageLink holds.
 */
export const FIDELITY_FILE = `Account number,Account name,Symbol,Description,Quantity,Last price,Last price change,Current value,Today's gain/loss dollar,Today's gain/loss percent,Total gain/loss dollar,Total gain/loss percent,Percent of account,Cost basis total,Average cost basis,Type
X12340123,INDIVIDUAL,ABCD,EXAMPLE CORP,50,$185.50,+$1.25,$9275.00,+$62.50,+0.68%,+$1275.00,+15.93%,94%,$8000.00,$160.00,Cash,
X12340123,INDIVIDUAL,SPAXX**,HELD IN MONEY MARKET,,,,$600.00,,,,,6%,,,Cash,
X12340123,INDIVIDUAL,Pending activity,,,,,-$250.00,,,,,,,,,
86964,EXAMPLE 401(K) PLAN,,TOTAL MARKET INDEX,100,$50,$0,$5000.00,,,,,20%,$4000.00,$40,,
86964,EXAMPLE 401(K) PLAN,,BROKERAGELINK,,,,$20000.00,,,,,80%,,,,
652001,BrokerageLink,ABCD,EXAMPLE CORP,100,$200,$0,$20000.00,,,,,100%,$15000.00,$150,Cash,
,,,,,,,$2500.00,,,,,,,,,

"The data and information in this spreadsheet is provided to you solely for your use"
"Brokerage services are provided by an example"
"Date downloaded May-08-2025 12:25 a.m ET"
`;

export const VANGUARD_FILE = `Account Number,Investment Name,Symbol,Shares,Share Price,Total Value,
14015678,EXAMPLE INDEX FUND,ABCDX,10.5,20,210,
14015678,FEDERAL MONEY MARKET,null,100,1,100,


Account Number,Trade Date,Settlement Date,Transaction Type,Transaction Description,Investment Name,Symbol,Shares,Share Price,Principal Amount,Commissions and Fees,Net Amount,Accrued Interest,Account Type,
14015678,2025-05-01,2025-05-02,Buy,Buy,EXAMPLE INDEX FUND,ABCDX,1,20,-20,0,-20,0,CASH,
`;
