/*
 * Declares the sources of a bibliography, from the Sources root down to the names of persons, with
 * the fields of a source in free order and even Year and Volume kept as text.
 */
import { table } from "../types/table.ts";

// Author occurs at two levels: in a source it is the wrapper for all contributors, and inside that
// wrapper it is one role among them. Author and Performer may name a Corporate in place of a
// NameList; the other roles take a NameList and require it. In CT_PersonType the places rise, so
// Last names come before First and First before Middle, and each may repeat.
table(
  "bibliography",
  "plain",
  `
$root                   Sources>CT_Sources
CT_Sources              0* Source>CT_SourceType ; @ SelectedStyle,StyleName,URI>rawString
CT_SourceType           0* AbbreviatedCaseNumber,AlbumTitle>=rawString Author>CT_AuthorType
                        BookTitle,Broadcaster,BroadcastTitle,CaseNumber,ChapterNumber,City,Comments>=rawString
                        ConferenceName,CountryRegion,Court,Day,DayAccessed,Department,Distributor,Edition>=rawString
                        Guid,Institution,InternetSiteTitle,Issue,JournalName>=rawString LCID>=string
                        Medium,Month,MonthAccessed,NumberVolumes,Pages,PatentNumber,PeriodicalTitle>=rawString
                        ProductionCompany,PublicationTitle,Publisher,RecordingNumber,RefOrder,Reporter>=rawString
                        SourceType>=string ShortTitle,StandardNumber,StateProvince,Station,Tag,Theater>=rawString
                        ThesisType,Title,Type,URL,Version,Volume,Year,YearAccessed>=rawString

# Authors and other contributors.
CT_AuthorType           0* Author,Performer>CT_NameOrCorporateType Artist,BookAuthor,Compiler,Composer>CT_NameType
                        Conductor,Counsel,Director,Editor,Interviewee,Interviewer,Inventor,ProducerName>CT_NameType
                        Translator,Writer>CT_NameType
CT_NameOrCorporateType  0 NameList>CT_NameListType Corporate>=rawString
CT_NameType             0 NameList!>CT_NameListType
CT_NameListType         0* Person!>CT_PersonType
CT_PersonType           0.. Last*,First*,Middle*>=rawString
`,
);
